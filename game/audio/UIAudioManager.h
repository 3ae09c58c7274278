#pragma once

#include "engine/Engine.h"

// The sounds of the interface.
class UIAudioManager : public Component {
    FIELDS(UIAudioManager, Component)

public:
    static inline Event<> InvalidSelectionSfxRequested; // something was refused
};
