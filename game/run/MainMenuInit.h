#pragma once

#include "engine/Engine.h"

// Starts the game in the boot scene: saved files first, then what the whole game looks up, then the main menu.
class MainMenuInit : public Component {
    FIELDS(MainMenuInit, Component)

public:
    void LoadAllAssets();
    void Created() override;
    void Started() override { LoadAllAssets(); }
};
