#include "game/map/MapController.h"

REGISTER(MapController);
