#include "game/relics/ClassOrbRarityOverride.h"

REGISTER(ClassOrbRarityOverride);
