#pragma once

#include "engine/core/Asset.h"

// How a surface rubs and bounces. Of two that touch, the larger values count.
class PhysicsMaterial : public Asset {
    FIELDS(PhysicsMaterial, Asset, friction, bounce)

public:
    static Ref<PhysicsMaterial> Make(float friction, float bounce); // in play; lives as long as the program

    float friction = 0.4f;
    float bounce = 0; // 1 gives all speed back; more makes things faster
};
