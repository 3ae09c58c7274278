#pragma once

#include "engine/Engine.h"

class ButtonGraphicMapper;
class Selectable;

// Lets an action click the button on its object.
class ActionButtonTrigger : public Component {
    FIELDS(ActionButtonTrigger, Component, buttonName, anyButton, skipIfBeingClickedBySubmit)

public:
    std::string buttonName; // the action
    bool anyButton = false;
    bool skipIfBeingClickedBySubmit = true;
    void Frame() override;

private:
    bool IsBeingClickedBySubmit() const;
};

// While its selectable is selected, one action leads to another button than usual.
class OverrideButtonMapWhenSelected : public Component {
    FIELDS(OverrideButtonMapWhenSelected, Component, mapperToEnable, mapperToDisable, buttonGraphicMapperToEnable,
           buttonGraphicMapperToDisable, _selectable)

public:
    Ref<ActionButtonTrigger> mapperToEnable, mapperToDisable;
    Ref<ButtonGraphicMapper> buttonGraphicMapperToEnable, buttonGraphicMapperToDisable; // their prompts
    void Enabled() override;
    void Frame() override;

private:
    void Override(bool on);
    Ref<Selectable> _selectable; // on its object when none
    bool _overrides = false;
};
