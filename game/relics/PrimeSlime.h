#pragma once

#include "game/pegboard/Peg.h"

// One of the slimes that help the player, by chance.
Peg::SlimeType GetRandomPrimeSlimeType();
