#include "game/settings/ActionButtonTrigger.h"

#include "engine/input/Input.h"
#include "engine/interface/Selectable.h"
#include "game/input/ButtonGraphicMapper.h"
#include "game/input/Selecting.h"

REGISTER(ActionButtonTrigger, OverrideButtonMapWhenSelected);

void ActionButtonTrigger::Frame() {
    bool pressed = (anyButton && Input::AnyPressed()) || (!buttonName.empty() && Input::Pressed(buttonName));
    if (pressed && !(skipIfBeingClickedBySubmit && IsBeingClickedBySubmit())) Get<Button>()->Click();
}

bool ActionButtonTrigger::IsBeingClickedBySubmit() const { return IsSelected(*object) && Input::Pressed("UISubmit"); }

void OverrideButtonMapWhenSelected::Enabled() {
    if (!_selectable) _selectable = Get<Selectable>();
    Override(false);
}

void OverrideButtonMapWhenSelected::Frame() {
    bool selected = IsSelected(*_selectable->object);
    if (selected != _overrides) Override(selected);
}

void OverrideButtonMapWhenSelected::Override(bool on) {
    _overrides = on;
    if (mapperToEnable) mapperToEnable->SetEnabled(on);
    if (mapperToDisable) mapperToDisable->SetEnabled(!on);
    if (buttonGraphicMapperToEnable) buttonGraphicMapperToEnable->object->SetActive(on);
    if (buttonGraphicMapperToDisable) buttonGraphicMapperToDisable->object->SetActive(!on);
}
