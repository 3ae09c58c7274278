#pragma once

#include "game/pegboard/PegKinds.h"

class Peg;

// Flies to a peg or away from one, and turns the peg into another kind when it arrives.
class PegEffectAnimator : public Component {
    FIELDS(PegEffectAnimator, Component)

public:
    using EffectAnimationFinished = Event<>;
    EffectAnimationFinished OnFlyToOrFromPegAnimationFinished, OnExplodeAnimationFinished;

    void DoExplodeOutFromPoint(Vec2 startPosition, float explodeOutDistance, float preDelay, float effectLength,
                               float postDelay);
    // Without a peg it goes to the end position.
    void DoFlyToOrFromPegEffect(Vec2 startPosition, Vec2 endPosition, float preDelay, float effectLength,
                                float postDelay, Ref<Peg> pegToConvertWhenFinished, PegKinds::PegType pegType);

    void Frame() override;

private:
    Routine Explode(Vec2 start, float distance, float preDelay, float length, float postDelay);
    Routine Fly(Vec2 end, float preDelay, float postDelay, PegKinds::PegType type);
    float _flightTimer = 0, _effectLength = 0;
    Ref<Peg> _pegToConvertWhenFinished;
    bool _midFlight = false;
    Vec3 _startPosition;
};
