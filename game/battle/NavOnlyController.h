#pragma once

#include "engine/Engine.h"

// The shot that leads on from a room without a battle.
class NavOnlyController : public Component {
    FIELDS(NavOnlyController, Component)

public:
    static inline Event<> NavigationTriggered; // an orb has reached a way on, after battles too
    static inline Event<> NavigationStarted, NavigationReset;
};
