#pragma once

#include "engine/physics/Collider.h"
#include "engine/view/SpriteRenderer.h"
#include "game/pegboard/IUpdateableBySimulation.h"

class PachinkoBall;

// What stands on a board besides pegs.

// A round bumper that doesn't count.
class Bouncer : public Component {
    FIELDS(Bouncer, Component, bouncyMaterial, useMinesPrefab)

public:
    Ref<PhysicsMaterial> bouncyMaterial;
    bool useMinesPrefab = false;
    void Created() override;
    void Enabled() override;

private:
    Ref<CircleCollider> _circleCollider;
};

// Pulls orbs towards its middle.
class PegboardBlackHole : public Component, public IUpdateableBySimulation {
    FIELDS(PegboardBlackHole, Component, gravityRange, gravityStrength)

public:
    static constexpr float INCREASE_STENGTH_AFTER_SECONDS = 5;
    float gravityRange = 4, gravityStrength = 10; // the pull at the edge

    // A new one, which the aim line knows too.
    static Ref<Object> Place(const Ref<Object>& shape, Vec2 place, float range, float strength);

    void Created() override;
    void Physics() override;
    void DoUpdate(PhysicsWorld physicsScene) override;
    void EnableIfDisabledDuringShot() override;
    void Disable() override;
    void SetDummy(bool value) override { _isDummy = value; }
    // The force on an orb that is so far from the middle, after an orb was so long in range.
    static float Pull(float distance, float range, float strength, float seconds);

private:
    unsigned _pachinkoBallLayer = 0;
    bool _isDummy = false, _disabledDuringShot = false;
    bool _isBallInRange = false;
    float _timeThatABallHasBeeInRange = 0;
};

// What a vine remembers of an orb that it caught, to let others like it go.
class OrbCaughtInVine : public Component {
    FIELDS(OrbCaughtInVine, Component, spriteRenderer)

public:
    NESTED_ENUM(OrbSize, SMALL = 0, REGULAR = 1, LARGE = 2, CUSTOM = 3)
    Ref<SpriteRenderer> spriteRenderer;
    Vec3 orbScale, spriteRendererScale;
    float ppu = 0, colliderRadius = 0;
    OrbSize orbSize = OrbSize::REGULAR;
    bool isRivurera = false;
};
