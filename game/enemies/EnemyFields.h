#pragma once

// Everything that an enemy's settings refer to. Source files that register a kind of enemy need it.
#include "game/audio/EnemySfx.h"
#include "game/battle/StatusEffectData.h"
#include "game/enemies/Enemy.h"
#include "game/enemies/EnemyAttack.h"
#include "game/ui/effects/OneShotAnimation.h"
