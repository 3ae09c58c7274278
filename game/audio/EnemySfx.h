#pragma once

#include "engine/Engine.h"
#include "engine/audio/Audio.h"

// The sounds of a kind of enemy.
class EnemySfx : public Asset {
    FIELDS(EnemySfx, Asset, DamagedClip, DeadClips, MeleeAttackClip, RangedAttackClip, SpecialClips)

public:
    std::vector<const SoundClip*> DamagedClip, DeadClips, SpecialClips;
    const SoundClip *MeleeAttackClip = nullptr, *RangedAttackClip = nullptr;

    // None of them may be asked for when there is none.
    const SoundClip* GetRandomEnemyDamagedClip() const { return VisualRandom.Pick(DamagedClip); }
    const SoundClip* GetRandomEnemyDeadClip() const { return VisualRandom.Pick(DeadClips); }
    const SoundClip* GetRandomEnemySpecialClip() const { return VisualRandom.Pick(SpecialClips); }
};
