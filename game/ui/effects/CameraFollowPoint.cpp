#include "game/ui/effects/CameraFollowPoint.h"

#include "engine/view/Camera.h"
#include "game/map/MapPreviewOpenClose.h"

REGISTER(CameraFollowPoint);

void CameraFollowPoint::Enabled() {
    if (auto camera = Camera::Main()) _initialPos = camera->object->Position();
}

Vec2 CameraFollowPoint::Place() const {
    Vec2 target = _targetTransform->Position();
    float y = target.y + _offset, middle = object->Position().x;
    if (_bossIconTransform) y = std::max(y, _bossIconTransform->Position().y);
    return {middle + (target.x - middle) * _sideways, y};
}

void CameraFollowPoint::Frame() {
    auto camera = Camera::Main();
    if (!camera || !_targetTransform || _lockY == MovementLock::ALL) return;
    if (MapPreviewOpenClose::isOpen) return; // the player moves it
    Vec2 place = Place();
    if (_lockY == MovementLock::POSITIVE && place.y > _initialPos.y) return;
    if (_lockY == MovementLock::NEGATIVE && place.y < _initialPos.y) return;
    camera->object->SetPosition({place, camera->object->Position().z});
}
