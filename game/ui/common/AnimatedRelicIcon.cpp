#include "game/ui/common/AnimatedRelicIcon.h"

REGISTER(AnimatedRelicIcon);

void AnimatedRelicIcon::Enabled() {
    Super::Enabled();
    _stateCounter = 0;
    image()->sprite = RelicAnimations.front();
}

void AnimatedRelicIcon::Flash() {
    _stateCounter = (_stateCounter + 1) % RelicAnimations.size();
    image()->sprite = RelicAnimations[_stateCounter];
    Super::Flash();
}
