#pragma once

#include "engine/core/Type.h"

// What waits at a node of the map. Saved games hold these numbers.
ENUM(RoomType, NONE = 0, BATTLE = 1, MINI_BOSS = 2, TREASURE = 3, STORE = 4, SCENARIO = 5, UNKNOWN = 6, BOSS = 7,
     PEG_MINIGAME = 8)
