#pragma once

#include "engine/core/Type.h"

// How an orb's attack picks its enemies.
ENUM(TargetingType, SINGLE = 0, AREA = 1, SPELL = 2)
