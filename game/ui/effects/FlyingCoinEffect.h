#pragma once

#include "engine/view/SpriteRenderer.h"

class Peg;

// A coin on its way to a peg, or away from one.
class FlyingCoinEffect : public Component {
    FIELDS(FlyingCoinEffect, Component, spriteRenderer, particles, audioSource)

public:
    static constexpr float EXPLODE_OUT_TO_DISTANCE = 1, EXPLODE_OUT_TO_DISTANCE_RANDOM = 0.1f, EXPLODE_OUT_TIME = 0.3f;
    static constexpr float SETTLE_DISTANCE = 0.1f, SETTLE_HANG_TIME = 0.5f;
    static constexpr float FLY_TIME = 1.2f, REMOVAL_FLY_TIME = 3.2f, FLY_TIME_RANDOM = 0.3f;
    static constexpr float START_PARTICLES_EARLY = 0.25f, LINGER_TIME = 1.5f;
    static constexpr float PRE_REMOVAL_WAIT_TIME = 0.25f, PRE_REMOVAL_WAIT_TIME_RANDOM = 0.15f;

    void DoCoinAdditionAnimation(Vec3 startPosition, Ref<Peg> pegToAddCoinToWhenFinished);
    void DoCoinRemovalAnimation(Vec3 endPosition, Ref<Peg> pegToRemoveCoinFrom);

private:
    Routine Add(Ref<Peg> peg);
    Routine Remove(Vec3 end, Ref<Peg> peg);
    void Arrive(const Ref<Peg>& peg);
    void PlaySound();

    Ref<SpriteRenderer> spriteRenderer;
    Ref<ParticleSystem> particles;
    Ref<SoundSource> audioSource;
};
