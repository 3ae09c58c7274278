#include "game/ui/common/ScenarioAnswerButton.h"

#include "engine/interface/EventSystem.h"
#include "engine/interface/Label.h"
#include "game/input/ControllerInputManager.h"

REGISTER(ScenarioAnswerButton);

void ScenarioAnswerButton::Enabled() {
    Listen(ControllerInputManager::OnInputTypeChanged, &ScenarioAnswerButton::InputTypeChanged);
    InputTypeChanged();
}

void ScenarioAnswerButton::InputTypeChanged() {
    bool byPointer = ControllerInputManager::IsPointerBased();
    auto events = EventSystem::Current();
    if (!byPointer && events && events->Selection() == object) controllerButtonImage->SetEnabled(true);
    pointerImage->SetEnabled(byPointer);
}

void ScenarioAnswerButton::Mark(bool selected) {
    bool mouse = ControllerInputManager::primaryInputType() == InputType::Mouse;
    controllerButtonImage->SetEnabled(selected && !mouse);
    pointerImage->SetEnabled(mouse);
}
