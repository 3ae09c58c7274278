#pragma once

#include "engine/Engine.h"

// Draws neighbours in the line a little apart who would cover each other, or their health and states. Their places stay
// as they are.
class ElbowRoom : public Component {
    FIELDS(ElbowRoom, Component)

public:
    void Frame() override;
};
