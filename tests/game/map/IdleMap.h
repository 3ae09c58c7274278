#pragma once

#include "game/map/MapController.h"

// Gives the run a map that does nothing, for tests that depend on the act.
inline Ref<MapController> MakeIdleMap(int act = 1) {
    auto map = Object::Make("Map");
    map->SetActive(false);
    MapController::instance = map->Add<MapController>();
    MapController::instance->Act = act;
    return MapController::instance;
}
