#pragma once

#include "engine/core/Type.h"

// How far the run is from a node of the map. Saved games hold these numbers.
ENUM(RoomState, HIDDEN = 0, TRAVERSED = 1, PREVIOUS = 2, NEXT = 3, UPCOMING = 4, FUTURE_CHILDREN = 5, UNAVAILABLE = 6)
