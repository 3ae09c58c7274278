#pragma once

#include "engine/core/Type.h"

// Saved as numbers. NONE is for relics that only events grant, and for the consolation prize.
ENUM(RelicRarity, NONE = 0, COMMON = 1, RARE = 2, BOSS = 3, UNAVAILABLE = 4)
