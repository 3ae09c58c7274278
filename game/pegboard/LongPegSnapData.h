#pragma once

#include "engine/Engine.h"

// How an orb that slides along a long peg keeps to it.
class LongPegSnapData : public Asset {
    FIELDS(LongPegSnapData, Asset, slideSide, maxSnapAngle)

public:
    NESTED_ENUM(LongPegSlideSide, NONE = 0, INSIDE_OF_CURVE = 1, OUTSIDE_OF_CURVE = 2)
    LongPegSlideSide slideSide = LongPegSlideSide::NONE;
    float maxSnapAngle = 30;
};
