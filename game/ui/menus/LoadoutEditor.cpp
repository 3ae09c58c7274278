#include "game/ui/menus/LoadoutEditor.h"

#include "game/input/ControllerInputManager.h"
#include "game/ui/hud/TooltipManager.h"

void LoadoutEditor::EntrySelected(bool selected) {
    if (contextButtons) contextButtons->SetActive(selected && !ControllerInputManager::IsPointerBased());
}

void LoadoutEditor::Enabled() {
    Listen(ControllerInputManager::OnInputTypeChanged, [this] {
        if (ControllerInputManager::IsPointerBased()) EntrySelected(false);
    });
    EntrySelected(false);
}

void LoadoutEditor::Disabled() {
    if (auto tooltips = TooltipManager::Instance()) tooltips->HideTooltip();
    EntrySelected(false);
}
