#pragma once

#include "engine/Engine.h"

// Ends the run's map, in scenes that no run reaches.
class DestroyMapController : public Component {
    FIELDS(DestroyMapController, Component)

public:
    static inline Event<> OnLoadMainMenu;
    void Enabled() override;
};
