#include "game/map/MapPreviewOpenClose.h"

REGISTER(MapPreviewOpenClose);
