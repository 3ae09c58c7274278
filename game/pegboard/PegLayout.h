#pragma once

#include "engine/Engine.h"

#include <limits>

// A pegboard as a room uses it.
class PegLayout : public Asset {
    FIELDS(PegLayout, Asset, PegLayoutData, BallStartingPosition, navXOverride, navYOverride,
           forceLowFrameratePrediction, layoutDataFilename)

public:
    static constexpr float Unset = std::numeric_limits<float>::lowest();

    std::string PegLayoutData; // name of the layout file
    Vec2 BallStartingPosition{0, 4};
    float navXOverride = Unset, navYOverride = Unset; // where the navigation orb starts
    bool forceLowFrameratePrediction = false;
    std::string layoutDataFilename;

    void OnValidate() override {
        if (PegLayoutData.empty()) PegLayoutData = name;
        if (layoutDataFilename.empty()) layoutDataFilename = name;
    }
};
