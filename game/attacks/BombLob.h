#pragma once

#include "engine/Engine.h"

// A bomb that the player throws at the enemies.
class BombLob : public Component {
    FIELDS(BombLob, Component, detonateVolMinMax, bombThrowForceMin, bombThrowForceMax, isRigged)

public:
    using BombTossComplete = Event<Ref<BombLob>>;
    using BombExplosionPoint = Event<>;
    BombTossComplete OnBombTossComplete; // it explodes
    static inline BombExplosionPoint OnBombExplosionPoint;

    Vec2 detonateVolMinMax{0.1f, 0.5f};
    Vec2 bombThrowForceMin{160, 180}, bombThrowForceMax{180, 220}; // across and up
    bool isRigged = false;

    void Shoot(bool eatenBySlimeBoss, int bombsThrown);
    void Rotate();
    void Explode();

    void Enabled() override;
    void ContactBegan(const Contact&) override;

private:
    Routine FinishExplosion();

    Ref<Animator> _animator;
    Ref<SoundSource> _audioSource;
    Ref<Body> _rb;
    Ref<Collider> _collider;
    Tween _rotateTween;
    bool _landed = false;
};
