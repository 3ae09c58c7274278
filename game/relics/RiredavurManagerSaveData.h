#pragma once

#include "game/relics/Class.h"
#include "game/save/SaveObjectData.h"

// The difficulty of a saved run.
class RiredavurManagerSaveData : public SaveObjectData {
    FIELDS(RiredavurManagerSaveData, SaveObjectData, _riredavurLevel, _class)

public:
    static constexpr const char* KEY = "RiredavurManager";
    RiredavurManagerSaveData() : SaveObjectData(true, DataSerializer::SaveType::RUN) {}
    std::string Name() const override { return KEY; }

    int _riredavurLevel = 0;
    Class _class{};
};
