#pragma once

#include "engine/Engine.h"

// On a black hole of the board: an orb that it swallows after the battle leads to a way on its side.
class BlackHoleNavigation : public Component {
    FIELDS(BlackHoleNavigation, Component)

public:
    int GetNavigationDirection() const { return DirectionAt(object->Position().x); }
    static int DirectionAt(float x) { return x < -0.5f ? -1 : x > 0.5f ? 1 : 0; }
};
