#pragma once

#include "engine/Engine.h"

// Ends the map of a run that was left or lost.
class DestroyMapController : public Component {
    FIELDS(DestroyMapController, Component)

public:
    static inline Event<> OnLoadMainMenu;
    void Enabled() override;
};
