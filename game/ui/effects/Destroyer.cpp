#include "game/ui/effects/Destroyer.h"

REGISTER(Destroyer);
