#include "game/ui/effects/OneShotAnimation.h"

REGISTER(OneShotAnimation);

void OneShotAnimation::Play() {
    shouldPlay = true;
    Get<Animator>()->PlayClip(Clip, [this] {
        shouldPlay = false;
        OnAnimationEnded();
    });
}

void OneShotAnimation::Disabled() {
    if (std::exchange(shouldPlay, false)) Get<Animator>()->StopClip();
}
