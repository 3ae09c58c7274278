#include "game/map/SeededMapNodeData.h"

#include "game/deck/DeckManager.h"
#include "game/map/MapController.h"
#include "game/map/MapData.h"

REGISTER(SeededMapNodeSaveData);

std::string SeededMapNodeData::GetMapDataNameSave(const Ref<MapData>& data) { return data ? data->name : ""; }

Ref<MapData> SeededMapNodeData::LoadMapDataName(const std::string& mapDataName, MapDataType type,
                                                const Ref<MapController>& mapController) {
    return mapDataName.empty() ? nullptr : mapController->rooms.GetMapDataByName(mapDataName, type);
}

void SeededMapNodeData::GetOrbNameAndRaritySave(const OrbOffers& orbs, std::vector<std::string>& names,
                                                OrbRarities& rarities) {
    for (auto& [orb, rarity] : orbs) {
        names.push_back(orb ? orb->name : "");
        rarities.push_back(rarity);
    }
}

SeededMapNodeData::OrbOffers SeededMapNodeData::LoadOrbsSaveData(const std::vector<std::string>& names,
                                                                 const OrbRarities& rarities) {
    OrbOffers orbs;
    for (size_t i = 0; i < std::min(names.size(), rarities.size()); i++)
        if (!names[i].empty())
            if (auto orb = DeckManager::GetOrbPrefabFromName(names[i])) orbs.push_back({orb, rarities[i]});
    return orbs;
}

static void PrintList(const std::string& name, const auto& items, const auto& text) {
    std::string list;
    for (auto& item : items) list += text(item) + ", ";
    Log::Info("\t " + name + ": " + (items.empty() ? "[]" : list));
}

void SeededMapNodeData::Print(const std::string& name, float roll) {
    Log::Info("\t " + name + ": " + std::to_string(roll));
}

void SeededMapNodeData::Print(const std::string& name, const std::vector<float>& rolls) {
    PrintList(name, rolls, [](float roll) { return std::to_string(roll); });
}

void SeededMapNodeData::Print(const std::string& name, const OrbOffers& orbs) {
    PrintList(name, orbs, [](auto& offer) { return offer.orb ? offer.orb->name : "None"; });
}

void SeededMapNodeData::Print(const std::string& name, const Ref<MapData>& data) {
    Log::Info("\t " + name + ": " + (data ? data->name : "None"));
}
