#pragma once

#include "engine/Engine.h"

class Image;
class Label;

// An answer in an event: marked by a pointer, or by the button that a pad would press.
class ScenarioAnswerButton : public Component {
    FIELDS(ScenarioAnswerButton, Component, index, buttonTextContainer, pointerImage, controllerButtonImage)

public:
    int index = -1;
    Ref<Label> buttonTextContainer;
    Ref<Image> pointerImage, controllerButtonImage;

    void Enabled() override;
    void Selected() override { Mark(true); }
    void Deselected() override { Mark(false); }

private:
    void InputTypeChanged();
    void Mark(bool selected);
};
