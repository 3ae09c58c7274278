#include "game/rooms/MapDataPegMinigames.h"

#include "game/attacks/Attack.h"
#include "game/deck/DeckManager.h"
#include "game/foundation/ListExtensions.h"
#include "game/map/MapController.h"
#include "game/map/SeededPegMinigameNodeData.h"
#include "game/relics/RelicManager.h"
#include "game/rooms/Reward.h"

REGISTER(MapDataPegMinigameOrbs, MapDataPegMinigameRelics);

// Later acts offer better ones.
static Ref<Object> RaisedByAct(Ref<Object> orb) {
    int act = MapController::instance ? MapController::instance->Act : 1;
    for (int level = 1; level < std::min(act, 3); level++)
        if (auto next = orb->Get<Attack>()->NextLevelPrefab) orb = next;
    return orb;
}

void MapDataPegMinigameOrbs::PopulateRewards(const std::shared_ptr<SeededPegMinigameNodeData>& seeded) {
    Rewards.clear();
    auto deck = Content::Only<DeckManager>();
    if (seeded) {
        for (auto& orb : deck->pools.CheckAndUpdateSeededOrbOffers(seeded->orbRewards, false))
            Rewards.push_back(std::make_shared<OrbReward>(RaisedByAct(orb)));
        return;
    }
    std::vector<int> used; // whatever pool they came from
    for (int i = 0; i < numberOfRewards; i++) {
        auto& pool = deck->pools.GetRandomOrbPool();
        int count = int(pool.size()), chosen;
        do chosen = Random.Range(0, count);
        while (Contains(used, chosen) && numberOfRewards < count);
        used.push_back(chosen);
        Rewards.push_back(std::make_shared<OrbReward>(pool[size_t(chosen)]));
    }
}

void MapDataPegMinigameRelics::PopulateRewards(const std::shared_ptr<SeededPegMinigameNodeData>& seeded) {
    Rewards.clear();
    auto relics = Relics();
    std::vector<Ref<Relic>> offers;
    if (seeded) {
        offers = relics->GetMultipleRelicsOffOfQueue(numberOfRewards, rarity, false);
        std::vector rarities(size_t(numberOfRewards), rarity);
        offers = relics->CheckAndUpdateSeededRelicOffers(offers, rarities);
    } else {
        offers = relics->GetMultipleRelicsOfRarity(numberOfRewards, rarity, true);
    }
    for (auto& relic : offers) Rewards.push_back(std::make_shared<RelicReward>(relic));
}
