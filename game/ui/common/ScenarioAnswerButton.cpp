#include "game/ui/common/ScenarioAnswerButton.h"

#include "engine/interface/Label.h"
#include "game/input/ControllerInputManager.h"
#include "game/input/Selecting.h"

REGISTER(ScenarioAnswerButton);

void ScenarioAnswerButton::Enabled() {
    Listen(ControllerInputManager::OnInputTypeChanged, &ScenarioAnswerButton::InputTypeChanged);
    InputTypeChanged();
}

void ScenarioAnswerButton::InputTypeChanged() { Mark(IsSelected(*object)); }

void ScenarioAnswerButton::Mark(bool selected) {
    bool byPointer = ControllerInputManager::IsPointerBased(); // a finger needs no pad's button either
    controllerButtonImage->object->SetActive(selected && !byPointer);
    pointerImage->SetEnabled(byPointer);
}
