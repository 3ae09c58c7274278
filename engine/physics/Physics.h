#pragma once

#include "engine/physics/Body.h"
#include "engine/physics/Contact.h"

#include <memory>

class PhysicsState;
class Scene;

// The physics of what is shown, or that of a preview scene. The engine steps the former itself unless other
// code takes that over.
class PhysicsWorld {
public:
    static PhysicsWorld Active();
    static PhysicsWorld Of(Scene& scene);

    bool Valid() const { return !_state.expired(); } // until its scene has gone
    void Advance() const;                            // by one step; all contacts have been told when this returns
    void Claim(Ref<Component> owner) const;          // who steps it from now on, as long as it lives
    bool operator==(const PhysicsWorld& other) const { return _state.lock() == other._state.lock(); }

    PhysicsState* State() const { return _state.lock().get(); } // none when invalid

private:
    std::weak_ptr<PhysicsState> _state;
};

// What a search looks at.
struct PhysicsFilter {
    unsigned layers = ~0u; // Layers::Mask("PegCollider") | ...
    int most = std::numeric_limits<int>::max();
    PhysicsWorld world = PhysicsWorld::Active();
};

struct RayHit {
    Ref<Collider> collider; // none when nothing was hit
    Vec2 point, normal;
    float distance = 0;
    explicit operator bool() const { return bool(collider); }
};

// Searches see everything made or moved up to now, triggers too. They return colliders in the order in which their
// objects were made, which also decides who is left out when there are too many.
namespace Physics {

constexpr float Gravity = 9.81f;
using Colliders = std::vector<Ref<Collider>>;

Colliders AtPoint(Vec2 point, const PhysicsFilter& filter = {});
Colliders InCircle(Vec2 center, float radius, const PhysicsFilter& filter = {});
Colliders InBox(Vec2 center, Vec2 size, float angle = 0, const PhysicsFilter& filter = {});
Colliders Touching(const Collider& collider, const PhysicsFilter& filter = {}); // not itself

RayHit Ray(Vec2 from, Vec2 direction, float length, const PhysicsFilter& filter = {});
std::vector<RayHit> RayAll(Vec2 from, Vec2 direction, float length, const PhysicsFilter& filter = {}); // nearest first

// The enabled colliders under the pointer, in front first.
Colliders PointHits(Vec2 worldPoint);

}
