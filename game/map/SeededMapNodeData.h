#pragma once

#include "game/map/MapDataType.h"
#include "game/map/SeededOrbAndRarity.h"
#include "game/run/SerializableRandomState.h"

class MapController;
class MapData;
class SeededMapNodeData;

// The stored form of a pre-roll.
class SeededMapNodeSaveData : public Described {
    FIELDS(SeededMapNodeSaveData, Described)

public:
    virtual std::shared_ptr<SeededMapNodeData> NewNodeData() const = 0; // of the same kind, still empty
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

    // Of the kind that was saved; none when there is no T.
    template <class T = SeededMapNodeData>
    static std::shared_ptr<T> Restored(const std::shared_ptr<SeededMapNodeSaveData>& saved,
                                       const Ref<MapController>& mapController) {
        auto data = saved ? std::dynamic_pointer_cast<T>(saved->NewNodeData()) : nullptr;
        if (data) data->LoadSaveData(*saved, mapController);
        return data;
    }

protected:
    // A record and a room must not draw from the same state.
    using State = std::shared_ptr<SerializableRandomState>;
    static State Copy(const State& state) {
        return state ? std::make_shared<SerializableRandomState>(*state) : nullptr;
    }
    static State CopyOrFresh(const State& state) { return state ? Copy(state) : SerializableRandomState::Fresh(); }

    using OrbOffers = std::vector<SeededOrbAndRarity>;
    using OrbRarities = std::vector<OrbKinds::OrbRarity>;

    // Saved runs hold orbs, battles and events by their names. An empty name stands for none, and what no longer
    // exists is left out.
    static std::string GetMapDataNameSave(const Ref<MapData>& data);
    static Ref<MapData> LoadMapDataName(const std::string& mapDataName, MapDataType type,
                                        const Ref<MapController>& mapController);
    static void GetOrbNameAndRaritySave(const OrbOffers& orbs, std::vector<std::string>& names, OrbRarities& rarities);
    static OrbOffers LoadOrbsSaveData(const std::vector<std::string>& names, const OrbRarities& rarities);

    static void Print(const std::string& name, float roll);
    static void Print(const std::string& name, const std::vector<float>& rolls);
    static void Print(const std::string& name, const OrbOffers& orbs);
    static void Print(const std::string& name, const Ref<MapData>& data);
};
