#pragma once

#include "engine/core/Type.h"

// The parts of the assembled orb.
ENUM(VezudorivType, NONE = 0, RED = 2, YELLOW = 4, WHITE = 8, GREEN = 16, PINK = 32, ALL = 62)
