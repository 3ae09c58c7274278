#pragma once

#include "engine/Engine.h"

class Image;
class TargetingUI;

// Hides an enemy's marker while a shot is under way, and shows a lock where the target can't be changed.
class HideWhenCantRetarget : public Component {
    FIELDS(HideWhenCantRetarget, Component, targetingUI, _lockImage)

public:
    using ExternalUpdateAllTargetingUIButtons = Event<>;
    static inline ExternalUpdateAllTargetingUIButtons ExternalUpdateCurrentTargetingUI; // a lock has moved

    Ref<TargetingUI> targetingUI;
    void UpdateVisibility();

    void Created() override;
    void Enabled() override { UpdateVisibility(); }

private:
    void HandleShot(bool inFlight);
    Ref<Image> _lockImage;
    bool _shotInFlight = false;
};
