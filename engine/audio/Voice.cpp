#include "engine/audio/Voice.h"

Voice::Voice(AudioDevice& device, std::shared_ptr<SoundGroup> group) : mixer(device.Mixer()) {
    settings.group = std::move(group);
}

void Voice::Play(SoundClipRef clip, bool loop) {
    mixer.Stop(this, false);
    mixer.Start(this, std::move(clip), settings, 1, false, loop);
}

void Voice::PlayOnce(SoundClipRef clip, float volume) {
    mixer.Start(this, std::move(clip), settings, volume, true, false);
}

void Voice::SetGroup(std::shared_ptr<SoundGroup> group) {
    settings.group = std::move(group);
    mixer.Change(this, settings);
}

void Voice::SetVolume(float volume) {
    settings.volume = volume;
    mixer.Change(this, settings);
}

void Voice::SetPitch(float pitch) {
    settings.pitch = pitch;
    mixer.Change(this, settings);
}
