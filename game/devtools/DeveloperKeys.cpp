#include "game/devtools/DeveloperKeys.h"

#include "engine/input/Input.h"
#include "engine/interface/Label.h"
#include "engine/platform/Platform.h"
#include "game/map/MapController.h"
#include "game/run/KobbinSceneLoader.h"

REGISTER(MapDebug, DebugEnableObjects, VersionDisplay, AudioPitchUp);

void MapDebug::Frame() {
    if (Platform::Kind() == RunningKind::Editor && Input::KeyPressed(Key::F5))
        KobbinSceneLoader::Instance()->LoadScene(Get<MapController>()->thisScene);
}

void DebugEnableObjects::Created() {
    if (!Platform::Options().developmentBuild) SetEnabled(false);
}

void DebugEnableObjects::Frame() {
    if (!Input::KeyPressed(Key::F6)) return;
    for (auto& each : toEnable) each->SetActive(!each->IsActive());
}

void VersionDisplay::Started() {
    _text = Get<Label>();
    shouldDisplay = _text->IsEnabled();
    _text->text = "v" + Platform::Version();
}

void VersionDisplay::Frame() {
    if (!Input::KeyPressed(Key::F6)) return;
    shouldDisplay = !shouldDisplay;
    _text->SetEnabled(shouldDisplay);
}

void AudioPitchUp::Enabled() {
    if (!_audioSource) _audioSource = Get<SoundSource>();
}

void AudioPitchUp::Frame() {
    int way = Input::KeyPressed(Key::Up) ? 1 : Input::KeyPressed(Key::Down) ? -1 : 0;
    if (way == 0) return;
    _audioSource->SetPitch(_audioSource->Pitch() + float(way) * PitchUpAmount);
    _audioSource->Play();
}
