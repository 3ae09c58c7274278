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
    auto animator = Get<Animator>(); // none when the whole object ends
    if (std::exchange(shouldPlay, false) && animator) animator->StopClip();
}
