#pragma once

#include "engine/Engine.h"

// Marks what ends an orb that touches it.
class Destroyer : public Component {
    FIELDS(Destroyer, Component)
};
