#pragma once

#include "engine/motion/Tween.h"

// How damage shakes the camera: the more of it, the longer and harder. Content sets the numbers for each kind of
// victim.
struct DamageShake {
    float screenShakeDurationMin = 0.7f, screenShakeDurationMax = 1.1f;
    float screenShakeIntensityBase = 1, screenShakeIntensityMax = 2.5f;
    float screenShakeIntensityReference = 350; // this much damage is one unit

    struct Shake {
        float duration = 0, strength = 0;
    };
    Shake ShakeFor(float damage, float setting) const;
    Tween Start(const Ref<Object>& camera, float damage) const; // as hard as the player's setting lets it
};
