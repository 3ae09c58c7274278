#include "game/ui/common/SmallEffects.h"

#include "engine/interface/Graphic.h"

REGISTER(ContinuousFlash, ZoomOutEffect);

void ContinuousFlash::StartFlash() {
    StopFlash();
    _flash = Tween::Fade(Get<Image>(), 0.1f, 0.5f).ThereAndBack();
}

void ContinuousFlash::StopFlash() {
    _flash.Kill();
    Get<Image>()->color = {};
}

void ZoomOutEffect::Enabled() {
    Vec3 scale = object->LocalScale();
    object->SetLocalScale(scale * 1.25f);
    Tween::Scale(object, scale, 5);
}
