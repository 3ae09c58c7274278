#pragma once

#include "engine/Engine.h"

class FadeCurtain;
class SpriteRenderer;

// A win scene that leads straight to the run's summary when the player has chosen to end the run before the last act.
class SkipWinSceneIfCoreSkipped : public Component {
    FIELDS(SkipWinSceneIfCoreSkipped, Component, fadeCurtain, menuButton, blackoutPanel)

public:
    Ref<FadeCurtain> fadeCurtain;
    Ref<Object> menuButton;
    Ref<SpriteRenderer> blackoutPanel; // over everything, so that the scene isn't seen
    void Created() override;

private:
    Routine Skip();
};
