#pragma once

#include "engine/Engine.h"
#include "engine/audio/Audio.h"

// The sounds of an orb's attack.
class AttackSfx : public Asset {
    FIELDS(AttackSfx, Asset, SlowAttackClip, FastAttackClip, OnHitClip, OnWhiffClip)

public:
    const SoundClip *SlowAttackClip = nullptr, *FastAttackClip = nullptr, *OnHitClip = nullptr, *OnWhiffClip = nullptr;
};
