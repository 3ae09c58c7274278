#include "game/map/EnemyTally.h"

#include "game/enemies/EnemyData.h"
#include "game/profile/AssetLoading.h"
#include "game/profile/PersistentPlayerData.h"

// Whoever drops something has fallen.
void EnemyTally::OnEnemyCardDropped(const std::string& locKey) {
    OnEnemyKilled(locKey);
    _withCard[locKey]++;
}

void EnemyTally::OnEnemyLootDropped(const std::string& locKey) {
    OnEnemyKilled(locKey);
    _withLoot[locKey]++;
}

void EnemyTally::SaveBestiary() {
    Log::Info("Updating bestiary with battle results");
    auto& table = AssetLoading::Instance()->EnemyDataTable;
    auto add = [&](auto& counts, int EnemyData::* total) {
        for (auto& [key, count] : counts) {
            if (auto enemy = table.Get(key))
                (*enemy).*total += count;
            else
                Log::Warning("Did not find enemy for " + key + " in Enemy Data Table");
        }
        counts.Clear();
    };
    add(_killed, &EnemyData::Killed);
    add(_withCard, &EnemyData::CardDrop);
    add(_withLoot, &EnemyData::LootDrop);
    PersistentPlayerData::Instance().SaveBestiaryData();
}
