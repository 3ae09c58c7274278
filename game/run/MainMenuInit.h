#pragma once

#include "engine/Engine.h"

// Starts the game in the boot scene: saved files first, then what the whole game looks up, then the main menu.
class MainMenuInit : public Component {
    FIELDS(MainMenuInit, Component)

public:
    void LoadAllAssets();
    // The same once the player's files and their copies in the cloud have been merged. Code that starts the game this
    // way has to disable this component first, or it starts twice.
    void LoadCloudSaves();
    void Created() override;
    void Started() override { LoadAllAssets(); }
};
