#pragma once

#include "engine/Engine.h"

class Animator;

// Buttons of the toolbar that look pressed while what they open is open.

class DeckButton : public Component {
    FIELDS(DeckButton, Component)

public:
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
