#include "game/relics/ClassInfo.h"

#include "game/profile/PersistentPlayerData.h"

REGISTER(ClassInfo);

bool ClassInfo::ClassUnlocked() const {
    return startsUnlocked || AchievementData::IsUnlocked(unlockAchievementId) ||
           PersistentPlayerData::Instance().IsClassUnlockedByProgress(characterClass);
}
