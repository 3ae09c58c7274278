#include "game/pegboard/BoardObstacles.h"

#include "engine/core/Layers.h"
#include "game/orb/PachinkoBall.h"
#include "game/orb/PredictionManager.h"
#include "game/relics/RelicManager.h"

REGISTER(Bouncer, PegboardBlackHole, OrbCaughtInVine);

void Bouncer::Created() { _circleCollider = Get<CircleCollider>(); }

void Bouncer::Enabled() {
    if (RelicFires(RelicEffect::BOUNCY_WALLS_AND_BOUNCERS) && _circleCollider)
        _circleCollider->SetMaterial(bouncyMaterial);
}

Ref<Object> PegboardBlackHole::Place(const Ref<Object>& shape, Vec2 place, float range, float strength) {
    Ref<Object> made = shape->CopyAt(place);
    auto well = made->Get<PegboardBlackHole>();
    well->gravityRange = range;
    well->gravityStrength = strength;
    if (auto prediction = World::Find<PredictionManager>()) prediction->AddObjectToSimulationScene(made);
    return made;
}

void PegboardBlackHole::Created() {
    _pachinkoBallLayer = Layers::Mask("PachinkoBall") | Layers::Mask("PachinkoBallTrigger(Ball)");
}

void PegboardBlackHole::Physics() {
    if (_isDummy) return;
    DoUpdate(PhysicsWorld::Active());
    if (_isBallInRange) _timeThatABallHasBeeInRange += Time::Delta();
}

void PegboardBlackHole::DoUpdate(PhysicsWorld physicsScene) {
    _isBallInRange = false;
    Vec2 middle = object->Position();
    for (const auto& collider : Physics::InCircle(middle, gravityRange, {_pachinkoBallLayer, 16, physicsScene})) {
        auto orb = collider->object->GetInParents<PachinkoBall>();
        auto body = collider->object->GetInParents<Body>();
        if (!orb || !body || (!orb->IsDummy && !orb->IsFiring())) continue;
        if (!orb->IsDummy) _isBallInRange = true;
        Vec2 way = middle - Vec2(collider->object->Position());
        body->AddForce(way.Normalized() *
                       Pull(way.Length(), gravityRange, gravityStrength, _timeThatABallHasBeeInRange));
    }
    if (!_isBallInRange) _timeThatABallHasBeeInRange = 0;
}

float PegboardBlackHole::Pull(float distance, float range, float strength, float seconds) {
    float ratio = distance / range;
    if (!(ratio > 0.005f)) return 0;
    return strength / (ratio * ratio) * (seconds > INCREASE_STENGTH_AFTER_SECONDS ? seconds - 4 : 1);
}

void PegboardBlackHole::Disable() {
    object->SetActive(false);
    _disabledDuringShot = true;
}

void PegboardBlackHole::EnableIfDisabledDuringShot() {
    if (std::exchange(_disabledDuringShot, false)) object->SetActive(true);
}
