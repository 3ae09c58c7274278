#pragma once

#include "game/pegboard/EffectPeg.h"

// Ties one of the last boss's abilities to a rune of the board: the first of its name that appears stays. Abilities of
// other enemies know no runes.
class RuneLink {
public:
    // As long as the ability is enabled. The function hears whether the rune has come back or was broken.
    void Follow(const Component& ability, const std::string& rune, std::function<void(bool)> toggled = {});
    void Stop();
    bool IsBound() const { return bool(_rune); }
    bool IsBroken() const { return _rune && !_rune->pegActive(); }

private:
    void ListenToRune(const std::function<void(bool)>& toggled);
    Ref<EffectPeg> _rune;
    Subscription _created, _toggled;
};
