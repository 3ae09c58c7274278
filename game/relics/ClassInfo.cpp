#include "game/relics/ClassInfo.h"

#include "game/foundation/PersistentPlayerData.h"

REGISTER(ClassInfo);

bool ClassInfo::ClassUnlocked() const {
    return startsUnlocked || AchievementData::IsUnlocked(unlockAchievementId) ||
           PersistentPlayerData::Instance().IsClassUnlockedByProgress(characterClass);
}
