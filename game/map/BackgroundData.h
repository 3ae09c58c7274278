#pragma once

#include "engine/Engine.h"

// A stretch of the map's scenery.
class BackgroundData : public Asset {
    FIELDS(BackgroundData, Asset, Background, lengthOfRooms, BouncerPrefab)

public:
    Ref<Object> Background;
    int lengthOfRooms = 0;
    Ref<Object> BouncerPrefab; // for peg minigames
};
