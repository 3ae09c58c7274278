#pragma once

#include "engine/core/Asset.h"

// Drawings lie on layers: whatever is on a higher one covers all lower ones. Without a layer a drawing is at depth 0.
class SortingLayer : public Asset {
    FIELDS(SortingLayer, Asset, depth)
public:
    int depth = 0;
};
