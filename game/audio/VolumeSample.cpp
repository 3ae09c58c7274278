#include "game/audio/VolumeSample.h"

#include "game/input/UIButtonClickEventDispatcher.h"

void VolumeSample::Frame(const SoundClip* sound) {
    bool changed = std::exchange(_changed, false);
    if (!sound) return;
    if (_wait > 0) {
        _wait -= Time::UnscaledDelta();
    } else if (changed) {
        _wait = sound->Length();
        UIButtonClickEventDispatcher::OnUIButtonCustomSfx(sound);
    }
}
