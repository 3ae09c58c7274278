#include "engine/motion/FeedbackPlayer.h"

#include "engine/core/Time.h"

REGISTER(FeedbackPlayer);

void FeedbackPlayer::Play() {
    if (!ActiveAndEnabled()) return;
    if (clip) _time = 0;
    if (auto source = object->GetInParents<SoundSource>())
        for (const SoundClip* sound : sounds) source->PlayOneShot(sound);
    for (const auto& system : particles)
        if (system) system->Restart();
}

void FeedbackPlayer::Late() {
    if (_time < 0 || !clip) return;
    bool over = _time >= clip->length;
    object->PoseBy(*this) = over ? Pose() : clip->At(_time);
    _time = over ? -1 : _time + Time::Delta();
}
