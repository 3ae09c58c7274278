#pragma once

#include "engine/core/Type.h"

// Whom the player plays. Saved as numbers.
ENUM(Class, Kobbin = 0, Vuzoriva = 1, Zarirode = 2, Vidavezezo = 3)
