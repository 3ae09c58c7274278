#include "game/ui/hud/Destroyer.h"

REGISTER(Destroyer);
