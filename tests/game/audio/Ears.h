#pragma once

#include "engine/audio/Audio.h"
#include "game/input/UIButtonClickEventDispatcher.h"

#include <algorithm>

// Hears what the player hears: each call returns the sounds that have started since the last one.
class Ears {
public:
    Ears() { Take(); }

    std::vector<SoundMixer::Sound*> Take() { // in the order in which they started
        std::vector<SoundMixer::Sound*> begun;
        for (auto& sound : Audio::Device().Mixer().Sounds())
            if (sound.clip && sound.order > _last) begun.push_back(&sound);
        std::ranges::sort(begun, {}, [](auto* sound) { return sound->order; });
        if (!begun.empty()) _last = begun.back()->order;
        return begun;
    }
    std::string TakeNames() {
        std::string names;
        for (auto* sound : Take()) names += (names.empty() ? "" : " ") + sound->clip->Name();
        return names;
    }

private:
    uint64_t _last = 0;
};

// The sounds that buttons ask for while this object exists.
class HeardButtons {
public:
    std::vector<ButtonSfx> kinds;

private:
    Subscription _listening =
        UIButtonClickEventDispatcher::OnUIButtonClicked.Add([this](ButtonSfx kind) { kinds.push_back(kind); });
};
