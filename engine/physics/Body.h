#pragma once

#include "engine/core/Component.h"

class b2Body;

// Moves its object by the laws of physics, with all colliders on it and below. Angles are in degrees.
class Body : public Component {
    FIELDS(Body, Component, kind, simulated, mass, gravityScale, drag, spinDrag, inertia)

public:
    // Dynamic ones fall and bounce; kinematic ones move only as they are told, and nothing stops them.
    NESTED_ENUM(Kind, Dynamic, Kinematic, Static)

    ~Body() override;

    Kind GetKind() const { return kind; }
    void SetKind(Kind changed);
    void SetSimulated(bool changed);

    float Mass() const { return mass; } // the same whatever colliders it has
    void SetMass(float changed);
    float Inertia() const; // follows from mass and colliders until it is set; 0 returns to that
    void SetInertia(float changed);
    float GravityScale() const { return gravityScale; } // below 0 it falls upwards
    void SetGravityScale(float changed);
    float Drag() const { return drag; }
    void SetDrag(float changed);
    float SpinDrag() const { return spinDrag; }
    void SetSpinDrag(float changed);

    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    float Spin() const; // a second
    void SetSpin(float spin);

    // Both act during the next step only.
    void AddForce(Vec2 force);
    void AddTorque(float torque);

    void SetPosition(Vec2 position); // at once
    void MoveTo(Vec2 position);      // is there after the next step

    void Enabled() override;
    void Disabled() override;

private:
    friend class Anchor;
    friend class PhysicsState;
    void Apply(); // all settings to the body of the physics library

    Kind kind = Kind::Dynamic;
    bool simulated = true; // else it hangs still and nothing touches it
    float mass = 1, gravityScale = 1, drag = 0, spinDrag = 0.05f, inertia = 0;

    struct Pose {
        Vec2 position;
        float angle = 0; // in radians
        bool operator==(const Pose& o) const {
            return position.x == o.position.x && position.y == o.position.y && angle == o.angle;
        }
    };
    bool _anchored = false;
    b2Body* _body = nullptr;
    Vec2 _velocity; // while there is no body in the library
    float _spin = 0;
    Pose _before, _now; // the last two steps
    std::optional<Vec2> _target;
};
