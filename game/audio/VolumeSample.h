#pragma once

#include "engine/Engine.h"
#include "engine/audio/Audio.h"

// Lets the player hear a new volume: once for a change, then not again until the sound is over.
class VolumeSample {
public:
    void Rest(const SoundClip* sound) { _wait = sound ? sound->Length() : 0; }
    void VolumeChanged() { _changed = true; }
    void Frame(const SoundClip* sound);

private:
    bool _changed = false;
    float _wait = 0;
};
