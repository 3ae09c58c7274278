#pragma once

#include "engine/Engine.h"
#include "engine/audio/Audio.h"

ENUM(ButtonSfx, Click = 0, Confirm = 1, Back = 2, Open = 3, Close = 4, AddOrb = 5, UpgradeOrb = 6, RemoveOrb = 7,
     AddRelic = 8, AddChallenge = 9)

// Asks for the sound of the button on its object.
class UIButtonClickEventDispatcher : public Component {
    FIELDS(UIButtonClickEventDispatcher, Component, buttonSfx, sfxOverride)

public:
    using UIButtonClicked = Event<ButtonSfx>;
    using UIButtonCustomSFX = Event<const SoundClip*>;
    static inline UIButtonClicked OnUIButtonClicked;
    static inline UIButtonCustomSFX OnUIButtonCustomSfx;

    ButtonSfx buttonSfx = ButtonSfx::Click;
    const SoundClip* sfxOverride = nullptr; // instead of that kind's

    void Enabled() override;

private:
    void Clicked();
};
