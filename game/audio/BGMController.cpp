#include "game/audio/BGMController.h"

#include "engine/audio/Audio.h"
#include "engine/storage/Preferences.h"

REGISTER(BGMController);

namespace {
void SetLevel(const char* mixer, const char* level, float volume, float steepness) {
    float decibels = volume > 0 ? steepness * std::log10(volume) : -80;
    Content::Get<AudioMixer>(mixer)->SetLevel(level, std::clamp(decibels, -80.0f, -6.0f));
}
}

void BGMController::Created() {
    if (instance && instance != this) {
        object->Destroy();
        return;
    }
    instance = this;
    World::KeepAcrossScenes(*object);
    SetbgmVol(Preferences::GetFloat("BGMVol", _bgmVol));
    SetsfxVol(Preferences::GetFloat("SFXVol", _sfxVol));
}

void BGMController::SetbgmVol(float volume) { SetLevel("BGM", "MasterBGMVolume", _bgmVol = volume, 24); }
void BGMController::SetsfxVol(float volume) { SetLevel("SFX", "SFXVolume", _sfxVol = volume, 20); }
