#pragma once

#include "engine/Engine.h"

// Leads on from a battle that is won and over.
class LoadEndScenes : public Component {
    FIELDS(LoadEndScenes, Component)
    OPERATIONS(&LoadEndScenes::LoadWinScene)

public:
    void LoadWinScene();
};
