#pragma once

#include "engine/audio/Audio.h"

#include <algorithm>

// What begins to sound, by the names of the sounds.
class Heard {
public:
    Heard() { Take(); }

    // All since it was last asked, in their order
    std::vector<SoundMixer::Sound*> Take() {
        std::vector<SoundMixer::Sound*> fresh;
        for (auto& sound : Audio::Device().Mixer().Sounds())
            if (sound.clip && sound.order > _last) fresh.push_back(&sound);
        std::ranges::sort(fresh, {}, [](auto* sound) { return sound->order; });
        if (!fresh.empty()) _last = fresh.back()->order;
        return fresh;
    }
    std::string Names() {
        std::string names;
        for (auto* sound : Take()) names += (names.empty() ? "" : " ") + sound->clip->Name();
        return names;
    }

private:
    uint64_t _last = 0;
};
