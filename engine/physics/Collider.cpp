#include "engine/physics/Collider.h"

#include "engine/physics/Body.h"
#include "engine/physics/PhysicsState.h"
#include "engine/physics/Shapes.h"

#include <map>

REGISTER(PhysicsMaterial, CircleCollider, BoxCollider, PolygonCollider);

namespace {

// Where a point of the world lies in an object's space. Flattened objects contain nothing.
std::optional<Vec2> LocalPoint(const Object& object, Vec2 worldPoint) {
    const Affine& world = object.World();
    if (world.Magnification() == 0) return {};
    return world.Undo(worldPoint);
}

float RadiusAt(const Affine& place, float radius) {
    return std::abs(radius) * std::max(place.AxisX().Length(), place.AxisY().Length());
}

std::vector<Vec2> Placed(std::vector<Vec2> points, const Affine& place) {
    for (Vec2& point : points) point = place * point;
    return points;
}

}

Ref<PhysicsMaterial> PhysicsMaterial::Make(float friction, float bounce) {
    static std::map<std::pair<float, float>, PhysicsMaterial> all;
    PhysicsMaterial& material = all[{friction, bounce}];
    material.friction = friction;
    material.bounce = bounce;
    return &material;
}

Collider::~Collider() {
    if (_anchored) Anchor::Of(*object).Remove(*this);
}

void Collider::Enabled() {
    _anchored = true;
    Anchor::Of(*object).Add(*this);
}

void Collider::Disabled() {
    _anchored = false;
    Anchor::Of(*object).Remove(*this);
}

void Collider::Destroyed() { PhysicsState::Forget(*this); }

void Collider::SetTrigger(bool changed) {
    if (trigger != changed) ShapeChanged();
    trigger = changed;
}

void Collider::SetOffset(Vec2 changed) {
    offset = changed;
    ShapeChanged();
}

void Collider::ShapeChanged() {
    _reshape = true;
    if (_anchored) Anchor::Of(*object).Touch();
}

Ref<Body> Collider::GetBody() const { return object->GetInParents<Body>(true); }

Bounds Collider::WorldBounds() const {
    auto corners = Placed(Corners(), object->World());
    if (corners.empty()) return {object->Position(), object->Position()};
    Bounds bounds{corners[0], corners[0]};
    for (Vec2 corner : corners) bounds.Include(corner);
    return bounds;
}

void CircleCollider::SetRadius(float changed) {
    radius = changed;
    ShapeChanged();
}

Bounds CircleCollider::WorldBounds() const {
    Vec2 center = object->World() * Offset();
    float reach = RadiusAt(object->World(), radius);
    return {center - Vec2{reach, reach}, center + Vec2{reach, reach}};
}

bool CircleCollider::Contains(Vec2 worldPoint) const {
    return Distance(object->World() * Offset(), worldPoint) <= RadiusAt(object->World(), radius);
}

Collider::ShapeList CircleCollider::MakeShapes(const Affine& place) const {
    ShapeList shapes;
    Shapes::AddCircle(shapes, place * Offset(), RadiusAt(place, radius));
    return shapes;
}

void BoxCollider::SetSize(Vec2 changed) {
    size = changed;
    ShapeChanged();
}

std::vector<Vec2> BoxCollider::Corners() const {
    Vec2 half = size * 0.5f, up{-half.x, half.y};
    return {Offset() - half, Offset() - up, Offset() + half, Offset() + up};
}

bool BoxCollider::Contains(Vec2 worldPoint) const {
    auto point = LocalPoint(*object, worldPoint);
    return point && std::abs(point->x - Offset().x) <= std::abs(size.x) / 2 &&
           std::abs(point->y - Offset().y) <= std::abs(size.y) / 2;
}

Collider::ShapeList BoxCollider::MakeShapes(const Affine& place) const {
    ShapeList shapes;
    Shapes::AddOutline(shapes, Placed(Corners(), place));
    return shapes;
}

void PolygonCollider::SetPaths(std::vector<Path> changed) {
    paths = std::move(changed);
    ShapeChanged();
}

std::vector<Vec2> PolygonCollider::Corners() const {
    std::vector<Vec2> corners;
    for (const Path& path : paths)
        for (Vec2 point : path) corners.push_back(point + Offset());
    return corners;
}

bool PolygonCollider::Contains(Vec2 worldPoint) const {
    auto point = LocalPoint(*object, worldPoint);
    if (!point) return false;
    for (const Path& path : paths)
        if (Shapes::Contains(path, *point - Offset())) return true;
    return false;
}

Collider::ShapeList PolygonCollider::MakeShapes(const Affine& place) const {
    ShapeList shapes;
    Affine moved = place * Affine::Move(Offset());
    for (const Path& path : paths) Shapes::AddOutline(shapes, Placed(path, moved));
    return shapes;
}
