#pragma once

#include "engine/core/Type.h"

// What a tooltip says about an orb or relic that the player has yet to unlock.
ENUM(LockedDescriptionPresets, RELIC_DEFAULT = 0, ORB_DEFAULT = 1, WIN_WITH_RELIC = 2, WIN_WITH_ORB = 3,
     FIND_IN_SCENARIO = 4, PLAY_SEED = 5, HIGHER_RIREDAVUR = 6, THREE_QUESTION_MARKS = 7)
