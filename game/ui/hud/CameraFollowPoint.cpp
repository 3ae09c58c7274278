#include "game/ui/hud/CameraFollowPoint.h"

#include "engine/view/Camera.h"
#include "game/map/MapPreviewOpenClose.h"

REGISTER(CameraFollowPoint);

void CameraFollowPoint::Enabled() {
    if (auto camera = Camera::Main()) _initialPos = camera->object->Position();
}

void CameraFollowPoint::Frame() {
    auto camera = Camera::Main();
    if (!camera || !_targetTransform || _lockY == MovementLock::ALL) return;
    if (MapPreviewOpenClose::isOpen) return; // the player moves it
    Vec3 target = _targetTransform->Position();
    float y = target.y + _offset;
    if (_bossIconTransform) y = std::max(y, _bossIconTransform->Position().y);
    if (_lockY == MovementLock::POSITIVE && y > _initialPos.y) return;
    if (_lockY == MovementLock::NEGATIVE && y < _initialPos.y) return;
    camera->object->SetPosition({target.x, y, camera->object->Position().z});
}
