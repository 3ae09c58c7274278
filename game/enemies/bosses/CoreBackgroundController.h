#pragma once

#include "engine/Engine.h"

// The core's ground is gone in the last boss's second phase.
class CoreBackgroundController : public Component {
    FIELDS(CoreBackgroundController, Component, backgroundCrystals, blobsParent)

public:
    Ref<Object> backgroundCrystals, blobsParent; // what is seen before and after
    void Enabled() override;
    void OnPhase2Transition();
};
