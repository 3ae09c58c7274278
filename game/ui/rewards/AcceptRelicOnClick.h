#pragma once

#include "engine/Engine.h"

// On a button with a relic's icon: the player gets that relic.
class AcceptRelicOnClick : public Component {
    FIELDS(AcceptRelicOnClick, Component)
    OPERATIONS(&AcceptRelicOnClick::AddRelic)

public:
    void AddRelic();
};
