#include "game/ui/rewards/UpgradeOrbInfo.h"

#include "game/attacks/Attack.h"

static Ref<Attack> AttackOf(const Ref<Object>& orb) { return orb ? orb->Get<Attack>() : nullptr; }

UpgradeOrbInfo::UpgradeOrbInfo(const Ref<Object>& orb) {
    auto own = AttackOf(orb), first = own;
    while (auto previous = AttackOf(first->PreviousLevelPrefab)) {
        first = previous;
        currentLevel++;
    }
    for (auto attack = first; attack; attack = AttackOf(attack->NextLevelPrefab)) {
        int level = int(orderedOrbUpgradesList.size());
        orderedOrbUpgradesList.push_back({level, level == currentLevel ? own : attack});
    }
    maxLevel = int(orderedOrbUpgradesList.size()) - 1;
}
