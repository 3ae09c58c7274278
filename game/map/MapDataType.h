#pragma once

#include "engine/core/Type.h"

// How a node's content was chosen. Saved as numbers.
ENUM(MapDataType, UNKNOWN = 0, EASY_BATTLE = 1, RANDOM_BATTLE = 2, ELITE_BATTLE = 3, BOSS = 4, RANDOM_SCENARIO = 5,
     TREASURE = 6, PEG_MINIGAME = 7, STORE = 8, SPECIFIED = 9)
