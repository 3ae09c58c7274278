#pragma once

#include "engine/audio/SoundSource.h"
#include "engine/motion/AnimationClip.h"
#include "engine/motion/ParticleSystem.h"

// Plays everything that answers one moment of the game, a hit for instance: movements, sounds and particles together.
class FeedbackPlayer : public Component {
    FIELDS(FeedbackPlayer, Component, clip, sounds, particles)
    OPERATIONS(&FeedbackPlayer::Play)

public:
    Ref<AnimationClip> clip; // added to what an animator shows; its events are not sent
    std::vector<const SoundClip*> sounds;
    std::vector<Ref<ParticleSystem>> particles;

    void Play();
    void Late() override;

private:
    float _time = -1; // of the clip
};
