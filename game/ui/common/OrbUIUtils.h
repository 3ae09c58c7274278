#pragma once

#include "engine/Engine.h"
#include "engine/view/SpriteValue.h"

class Attack;

// How an orb looks in the interface.
struct OrbUIUtils {
    struct OrbVisuals {
        const Sprite* sprite = nullptr;
        float scale = 1;
        Color color;
        Vec2 pivot{0.5f, 0.5f}; // share of the picture
    };
    static OrbVisuals GetOrbVisuals(const Ref<Object>& orb);  // a template
    static std::string PictureInText(const Ref<Object>& orb); // small, before its name
    static Vec2 GetSpritePivotPointRelative(const Sprite& sprite);
    static void PrepareToShow(const Ref<Attack>& attack); // with texts and damage as the run's rules have them
};
