#pragma once

#include "game/map/MapDataType.h"
#include "game/map/RoomState.h"
#include "game/map/RoomType.h"
#include "game/save/SaveObjectData.h"

class SeededMapNodeSaveData;

// A node's part of a saved run.
class MapNodeSaveData : public SaveObjectData {
    FIELDS(MapNodeSaveData, SaveObjectData, _roomType, _roomStatus, _mapDataName, _mapDataType, _isSelectedBossIndex,
           _name, _canBeMiniboss, _seededNodeSaveData)

public:
    MapNodeSaveData() : SaveObjectData(true, DataSerializer::SaveType::RUN) {}
    std::string Name() const override { return _name; }

    RoomType _roomType{};
    RoomState _roomStatus{};
    std::string _mapDataName; // empty until the content is chosen
    MapDataType _mapDataType{};
    int _isSelectedBossIndex = -1;
    std::string _name; // of the node's object
    bool _canBeMiniboss = true;
    std::shared_ptr<SeededMapNodeSaveData> _seededNodeSaveData;
};
