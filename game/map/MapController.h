#pragma once

#include "engine/Engine.h"

// The map of the act that is being played. It lives on in the rooms.
class MapController : public Component {
    FIELDS(MapController, Component, Act)

public:
    static inline Ref<MapController> instance; // none in the menus and the run's summary

    int Act = 1; // 1 is the forest, 4 the core
};
