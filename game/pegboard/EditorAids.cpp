#include "game/pegboard/EditorAids.h"

REGISTER(SnapToGrid, RotateLongPegsToMatchEditor);

void SnapToGrid::Snap() const {
    auto snapped = [this](float place) { return std::nearbyint(place / gridWidth) * gridWidth; };
    Vec3 place = object->Position();
    object->SetPosition({snapped(place.x), snapped(place.y), 0});
}

void SnapToGrid::Frame() {
    if (ShouldSnap && _snapType == SnapType::GRID) Snap();
}
