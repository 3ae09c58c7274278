#pragma once

#include "engine/core/Component.h"
#include "engine/physics/PhysicsMaterial.h"

class Body;
class b2Fixture;
class b2Shape;

// A shape that bodies bounce off, or a trigger, which only notices them. It belongs to the nearest Body on its object or
// above and moves with it; without one it stands still but follows its object wherever that is put.
// All sizes are those of the object's own space. They can be read and written on templates too.
class Collider : public Component {
    FIELDS(Collider, Component, trigger, material, offset)

public:
    bool IsTrigger() const { return trigger; }
    void SetTrigger(bool isTrigger);
    Ref<PhysicsMaterial> Material() const { return material; }
    void SetMaterial(Ref<PhysicsMaterial> changed) { material = changed; } // may be none
    Vec2 Offset() const { return offset; }
    void SetOffset(Vec2 changed);

    Ref<Body> GetBody() const;
    Bounds WorldBounds() const;
    bool Contains(Vec2 worldPoint) const;
    // Whether physics knows this collider now: it is enabled, and its body, if it has one, is simulated.
    bool Touchable() const { return !_fixtures.empty(); }

    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

protected:
    void ShapeChanged();

    // The shapes after the given placement. Those too small or flat to touch anything are left out.
    virtual std::vector<std::unique_ptr<b2Shape>> MakeShapes(const Affine& place) const = 0;
    virtual std::vector<Vec2> Corners() const = 0; // what the bounds enclose, in the object's space
    virtual float Margin() const { return 0; }     // by which the shape exceeds its corners, in the world
    virtual bool ContainsLocal(Vec2 point) const = 0;

private:
    friend class PhysicsState;
    friend class Anchor;
    bool trigger = false;
    Ref<PhysicsMaterial> material;
    Vec2 offset;
    std::vector<b2Fixture*> _fixtures;
};

// A circle stays one: the larger of both scales counts.
class CircleCollider : public Collider {
    FIELDS(CircleCollider, Collider, radius)

public:
    float Radius() const { return radius; }
    void SetRadius(float changed);

protected:
    std::vector<std::unique_ptr<b2Shape>> MakeShapes(const Affine& place) const override;
    std::vector<Vec2> Corners() const override { return {Offset()}; }
    float Margin() const override;
    bool ContainsLocal(Vec2 point) const override;

private:
    float radius = 0.5f;
};

class BoxCollider : public Collider {
    FIELDS(BoxCollider, Collider, size)

public:
    Vec2 Size() const { return size; }
    void SetSize(Vec2 changed);

protected:
    std::vector<std::unique_ptr<b2Shape>> MakeShapes(const Affine& place) const override;
    std::vector<Vec2> Corners() const override;
    bool ContainsLocal(Vec2 point) const override;

private:
    Vec2 size{1, 1};
};

// One or more outlines that act as one collider: curved bars, whole regions, all walls of a board. They may be large,
// concave, flat or cross themselves.
class PolygonCollider : public Collider {
    FIELDS(PolygonCollider, Collider, paths)

public:
    using Path = std::vector<Vec2>;
    const std::vector<Path>& Paths() const { return paths; }
    void SetPaths(std::vector<Path> changed);
    void SetPath(Path only) { SetPaths({std::move(only)}); }

protected:
    std::vector<std::unique_ptr<b2Shape>> MakeShapes(const Affine& place) const override;
    std::vector<Vec2> Corners() const override;
    bool ContainsLocal(Vec2 point) const override;

private:
    std::vector<Path> paths;
};
