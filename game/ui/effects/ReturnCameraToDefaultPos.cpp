#include "game/ui/effects/ReturnCameraToDefaultPos.h"

REGISTER(ReturnCameraToDefaultPos);

void ReturnCameraToDefaultPos::ReturnToDefault(float duration, bool force) {
    if (force) freeCameraMoving = false;
    Vec3 here = object->Position(), rest{_initialPosition.x, _initialPosition.y, here.z};
    if (duration == 0) {
        object->SetPosition(rest);
        onCameraFinishedLerp();
        return;
    }
    if (freeCameraMoving) return;
    if (duration < 0) duration = std::min((rest - here).Length() * 0.5f, 1.0f);
    Tween::Move(object, rest, duration).OnComplete([this] { onCameraFinishedLerp(); });
}
