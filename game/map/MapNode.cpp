#include "game/map/MapNode.h"

#include "engine/view/LineRenderer.h"
#include "game/foundation/MapData.h"

REGISTER(MapNode);
