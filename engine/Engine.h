#pragma once

// Everything that a component of the game is written with.
#include "engine/core/Log.h"
#include "engine/core/Math.h"
