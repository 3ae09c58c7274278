#pragma once

#include "game/pegboard/PegboardParser.h"
#include "game/profile/RunStatsSaveData.h"

#include <deque>

class Bestiary;
class EnemyData;
class Slider;

// Keeps what the whole game looks up, from the start on: orbs by name, enemy kinds by key, the last runs.
class AssetLoading : public Component {
    FIELDS(AssetLoading, Component, slider)

public:
    OrderedMap<std::string, Ref<Object>> OrbPrefabs;   // by template name
    OrderedMap<std::string, Ref<Object>> EnemyPrefabs; // by template name, added when first needed
    OrderedMap<std::string, std::shared_ptr<PegboardParser::PegboardData>> PegLayouts;
    OrderedMap<std::string, Ref<EnemyData>> EnemyDataTable;             // by LocKey + "_name"
    std::deque<std::shared_ptr<::RunStats::RunStatsSaveData>> RunStats; // the last twenty, oldest first
    Ref<Slider> slider;                                                 // shows the progress of the start

    static Ref<AssetLoading> Instance();
    static bool AssetLoaderHasInited();

    void LoadAllAssets(std::function<void()> onLoadComplete);
    Ref<::Bestiary> Bestiary();
    void LoadBestiary();
    void LoadClearBestiary(); // with all counters back to nothing
    Ref<Object> GetOrbPrefab(const std::string& name);

    void LoadRunStats();
    bool HasRunStats(const std::string& runId) const;
    void AddRunStats(const ::RunStats& stats); // once for each run
    void SaveRunStats();
    void DeleteRunStats();

    void Enabled() override;

private:
    Routine LoadOrbs(std::function<void()> onLoadComplete);
    void FillEnemyTable(bool clear);
    bool m_HasLoadAllAssets = false;
    Ref<::Bestiary> _bestiary;
    static inline Ref<AssetLoading> _instance;
};
