#pragma once

#include "engine/core/Type.h"
#include "engine/graphics/Sprite.h"

// Content sets pictures by their names.
template <>
struct ValueTraits<const Sprite*> {
    static ValueType Make();
};
