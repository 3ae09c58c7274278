#pragma once

#include "engine/Engine.h"
#include "engine/view/SpriteValue.h"
#include "game/platform/AchievementData.h"
#include "game/relics/Class.h"

// How the menus show a class.
class ClassInfo : public Asset {
    FIELDS(ClassInfo, Asset, characterClass, startsUnlocked, classNameLocKey, classDescriptionLocKey,
           classRelicNameLocKey, classRelicDescriptionLocKey, classUnlockMethodLocKey, classSprite, classRelicIcon,
           nameScrollImage, lockedSprite, tabSprite, unlockAchievementId)

public:
    Class characterClass{};
    bool startsUnlocked = false;
    std::string classNameLocKey, classDescriptionLocKey, classRelicNameLocKey, classRelicDescriptionLocKey,
        classUnlockMethodLocKey;
    const Sprite* classSprite = nullptr;
    const Sprite* classRelicIcon = nullptr;
    const Sprite* nameScrollImage = nullptr;
    const Sprite* lockedSprite = nullptr;
    const Sprite* tabSprite = nullptr;
    AchievementData::AchievementId unlockAchievementId = AchievementData::AchievementId::POISON_AMOUNT_ON_ENEMY;

    bool ClassUnlocked() const; // by what is saved: the run under way doesn't count
};
