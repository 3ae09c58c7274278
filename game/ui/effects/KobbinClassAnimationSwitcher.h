#pragma once

#include "engine/Engine.h"
#include "game/relics/Class.h"

// Gives the player's picture the looks of the run's class, and Kobbin those of the chosen skin.
class KobbinClassAnimationSwitcher : public Component {
    FIELDS(KobbinClassAnimationSwitcher, Component, looks, grumkinBaseSprite, KobbinSkins)

public:
    struct Look {
        RECORD(sprite, controller)
        const Sprite* sprite = nullptr;
        Ref<AnimatorController> controller;
    };
    Look LookOf(Class characterClass, int skin) const;

    void Enabled() override;

private:
    std::vector<Look> looks;                   // by class
    const Sprite* grumkinBaseSprite = nullptr; // of the second skin
    std::vector<Ref<AnimatorController>> KobbinSkins;
};
