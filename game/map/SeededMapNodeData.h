#pragma once

#include "engine/Engine.h"

class MapController;

// The stored form of a pre-roll.
class SeededMapNodeSaveData : public Described {
    FIELDS(SeededMapNodeSaveData, Described)
};

// What chance decides in a room, drawn when the act's map is made: a run of the same seed meets the same.
class SeededMapNodeData {
public:
    virtual ~SeededMapNodeData() = default;
    // Draws from the global generator, always the same number of values. The map offers what can be picked; a treasure
    // needs none.
    virtual void GenerateData(const Ref<MapController>& mapController) = 0;
    virtual std::shared_ptr<SeededMapNodeSaveData> GetSaveData() const = 0;
    virtual void LoadSaveData(const SeededMapNodeSaveData& data, const Ref<MapController>& mapController) = 0;
    virtual void PrintSeededData() const = 0;
};
