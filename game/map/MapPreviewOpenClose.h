#pragma once

#include "engine/Engine.h"

// The overview of the map.
class MapPreviewOpenClose : public Component {
    FIELDS(MapPreviewOpenClose, Component)

public:
    static inline Event<bool> onMapPreviewToggled;
    static inline bool isOpen = false, wasOpenThisFrame = false;
};
