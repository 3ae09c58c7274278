#pragma once

#include "engine/audio/Audio.h"

// What a player hears: the names of all clips that have begun since they were last asked for.
class Ears {
public:
    Ears() { Heard(); }
    std::string Heard() {
        std::map<uint64_t, std::string> begun;
        for (auto& sound : Audio::Device().Mixer().Sounds())
            if (sound.clip && sound.order > _last) begun[sound.order] = sound.clip->Name();
        std::string names;
        for (auto& [order, name] : begun) names += (names.empty() ? "" : " ") + name;
        if (!begun.empty()) _last = begun.rbegin()->first;
        return names;
    }

private:
    uint64_t _last = 0;
};
