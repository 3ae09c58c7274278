#include "game/input/UIButtonClickEventDispatcher.h"

#include "engine/interface/Selectable.h"

REGISTER(UIButtonClickEventDispatcher);

void UIButtonClickEventDispatcher::Enabled() {
    if (auto button = Get<Button>()) Listen(button->onClick, &UIButtonClickEventDispatcher::Clicked);
}

void UIButtonClickEventDispatcher::Clicked() {
    if (sfxOverride)
        OnUIButtonCustomSfx(sfxOverride);
    else
        OnUIButtonClicked(buttonSfx);
}
