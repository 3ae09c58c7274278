#include "game/run/CurrencyManager.h"

#include "game/profile/RunStats.h"
#include "game/run/StaticGameData.h"

REGISTER(CurrencyManager);

Ref<CurrencyManager> CurrencyManager::Instance() {
    if (!_instance) Object::Make("CurrencyManager")->Add<CurrencyManager>();
    return _instance;
}

void CurrencyManager::Created() {
    if (_instance) {
        object->Destroy();
        return;
    }
    _instance = this;
    World::KeepAcrossScenes(*object);
}

void CurrencyManager::AddGold(int amount, bool silent) {
    int before = _goldAmount;
    _goldAmount += amount;
    if (auto& run = StaticGameData.CurrentRunStats) run->coinsEarned += amount;
    OnGoldAdded(before, amount, silent);
}

void CurrencyManager::RemoveGold(int amount, bool silent, bool collectStats) {
    int before = _goldAmount;
    _goldAmount -= amount;
    if (auto& run = StaticGameData.CurrentRunStats; run && collectStats) run->coinsSpent += amount;
    OnGoldRemoved(before, -amount, silent);
}

void CurrencyManager::ClearGold() { RemoveGold(_goldAmount, true, false); }
