#include "game/ui/effects/AnimationStates.h"

#include "engine/view/SpriteRenderer.h"

REGISTER(FlipOnAnim, HideAfterAnim, DestroyOnAnimation, ChangeAnimSpeedByVertSpeed, AnimationEventBroadcaster);

void FlipOnAnim::Frame() {
    bool flip = Get<Animator>()->State() == "Flip";
    if (flip && !_didFlip) {
        auto sprite = Get<SpriteRenderer>();
        sprite->flipX = !sprite->flipX;
    }
    _didFlip = flip;
}

void HideAfterAnim::Frame() {
    if (Get<Animator>()->State() == "SetInvis") object->SetActive(false);
}

void DestroyOnAnimation::Frame() {
    if (Get<Animator>()->State() == "destroy") object->Destroy();
}

float ChangeAnimSpeedByVertSpeed::WalkSpeed(float speed) const {
    float size = std::abs(speed);
    return size < noMoveThreshold ? 0 : std::copysign(std::min(std::max(size, minSpeed), maxSpeed), speed);
}

void ChangeAnimSpeedByVertSpeed::Frame() {
    if (Time::Delta() <= 0) return;
    float y = object->Position().y;
    if (_prevY) Get<Animator>()->SetFloat("walkspeed", WalkSpeed((*_prevY - y) / Time::Delta()));
    _prevY = y;
}
