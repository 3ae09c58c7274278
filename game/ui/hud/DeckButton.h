#pragma once

#include "engine/Engine.h"

class Animator;

// Buttons of the toolbar, which stays from scene to scene. They look different while what they open is open.

class DeckButton : public Component {
    FIELDS(DeckButton, Component)
    OPERATIONS(&DeckButton::Press)

public:
    void Press(); // opens or closes the scene's deck view
    void Created() override;
    void Enabled() override;

private:
    void Show(bool open);
    Ref<Animator> _anim;
};

class MapButton : public Component {
    FIELDS(MapButton, Component)

public:
    void Created() override;
    void Enabled() override;

private:
    void Show(bool open);
    Ref<Animator> _anim;
};
