#pragma once

#include "engine/core/Object.h"

// Where an object is drawn: bodies move 50 times a second, so what is on them is shown between its last two places.
Affine DrawPlace(const Object& object);
