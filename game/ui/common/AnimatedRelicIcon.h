#pragma once

#include "game/ui/hud/RelicIcon.h"

// A relic whose picture changes each time it does something.
class AnimatedRelicIcon : public RelicIcon {
    FIELDS(AnimatedRelicIcon, RelicIcon, RelicAnimations)

public:
    std::vector<const Sprite*> RelicAnimations;
    void Enabled() override;
    void Flash() override;

private:
    size_t _stateCounter = 0;
};
