#pragma once

#include "engine/Engine.h"
#include "engine/audio/Audio.h"

// The sounds of buttons and windows.
class UISfx : public Asset {
    FIELDS(UISfx, Asset, ButtonClickSound, HoverSound, ConfirmButtonClickSound, BackButtonClickSound,
           InvalidSelectionSound, WindowOpenSound, WindowCloseSound, AddOrbSound, UpgradeOrbSound, RemoveOrbSound,
           AddRelicSound)

public:
    const SoundClip* ButtonClickSound = nullptr;
    const SoundClip* HoverSound = nullptr;
    const SoundClip* ConfirmButtonClickSound = nullptr;
    const SoundClip* BackButtonClickSound = nullptr;
    const SoundClip* InvalidSelectionSound = nullptr;
    const SoundClip* WindowOpenSound = nullptr;
    const SoundClip* WindowCloseSound = nullptr;
    const SoundClip* AddOrbSound = nullptr;
    const SoundClip* UpgradeOrbSound = nullptr;
    const SoundClip* RemoveOrbSound = nullptr;
    const SoundClip* AddRelicSound = nullptr;
};
