#pragma once

#include "engine/Engine.h"

// Lets players without a pointer look at what the battle shows, one group after the other.
class ControllerInspection : public Component {
    FIELDS(ControllerInspection, Component)

public:
    NESTED_ENUM(InspectionState, NONE = 0, PEG_MINIGAME_REWARDS = 1, OWNED_RELICS = 2, UPCOMING_ORBS = 3,
                STATUS_EFFECTS = 4, CHALLENGES = 5)

    static inline Ref<Object> LastSelectedObject; // where the selection returns to
    static bool CurrentlyInspecting() { return _currentState != InspectionState::NONE; }

private:
    static inline InspectionState _currentState = InspectionState::NONE;
};
