#pragma once

#include "engine/Engine.h"

class MapDataBattle;

// Bosses that a conversation of this act can call.
class ScenarioBossFightData : public Component {
    FIELDS(ScenarioBossFightData, Component, availableBossFights)

public:
    std::vector<Ref<MapDataBattle>> availableBossFights;
};
