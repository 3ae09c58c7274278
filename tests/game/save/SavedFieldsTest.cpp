#include "game/deck/DeckManager.h"
#include "game/map/MapController.h"
#include "game/map/MapControllerSaveData.h"
#include "game/map/MapNode.h"
#include "game/platform/AchievementManager.h"
#include "game/profile/AssetLoading.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/run/SerializableRandomState.h"
#include "game/run/StaticGameData.h"
#include "game/save/SaveManager.h"
#include "tests/FieldValues.h"
#include "tests/game/run/RunGame.h"

namespace {

using SaveType = DataSerializer::SaveType;

// Gives each field of each saved record its own value, restarts the program, continues the run and saves everything
// again. Fields describe themselves, so new ones are tested automatically.
class SavedFields : public RunGame {
protected:
    static constexpr SaveType AllFiles[] = {SaveType::BASE, SaveType::RUN, SaveType::STATS};

    void BeginRichRun();
    static void CheckThatAllClassesAreStored();
    static void GiveEachFieldAValue(bool flags);
    void StartAgainAndStore();

    // Each record by its key without digits, so that all nodes of the map count as one.
    static std::multimap<std::string, SaveObjectData*> Records() {
        std::multimap<std::string, SaveObjectData*> records;
        for (auto file : AllFiles)
            for (auto& [key, record] : DataSerializer::GetData(file)) {
                std::string name = key;
                std::erase_if(name, isdigit);
                records.emplace(name, record.get());
            }
        return records;
    }
    static FieldValues Stored() {
        FieldValues values;
        for (auto& [name, record] : Records()) values.Add(*record, name);
        return values;
    }
    static void VisitRecords(const auto& visit) {
        for (auto& [name, record] : Records()) VisitFields(record->GetTypeInfo().Fields(), record, name, visit);
    }
};

// The smallest and largest values of fields that can't have just any value in a game. A field's first value is the
// smallest, and each further one is larger by one.
const std::map<std::string, std::pair<int, int>> limits = {
    {"PersistentPlayerSaveData._riredavurLevels", {1, 20}},
    {"PersistentPlayerSaveData._selectedRiredavurLevels", {1, 20}},
    {"PersistentPlayerSaveData._achievementData", {1, 1}},
    {"SAVE_VERSION._majorVersion", {SaveManager::VersionMajor, SaveManager::VersionMajor}},
    {"SAVE_VERSION._minorVersion", {SaveManager::VersionMinor, SaveManager::VersionMinor}},
    {"MapController._actBegins", {0, 0}}, // else it gets another map
    {"MapController._backgroundIndex", {1, 1}},
    {"ForestMap-Node_._isSelectedBossIndex", {0, 0}},
    {"RelicManager._relics.OrderOfAcquisition", {0, 99}},
    {"RiredavurManager._riredavurLevel", {1, 20}},
};

// Fields that have a different value after the restart.
const std::set<std::string> changing = {
    "EnemySaveData.ResearchProgress",                        // follows from the enemy's other fields
    "RunStats.RunStatsSaveData.finalHp",                     // is the run's health
    "RunStats.RunStatsSaveData.maxHp",                       // likewise
    "RunStats.RunStatsSaveData.riredavurLevel",              // is the run's difficulty
    "RunStats.RunStatsSaveData.runTimerElapsedMilliseconds", // keeps running
    "PermanentStats.historicEnemyPlayData.amountFought",     // the game never counts these four
    "PermanentStats.historicEnemyPlayData.meleeDamageReceived",
    "PermanentStats.historicEnemyPlayData.rangedDamageReceived",
    "PermanentStats.historicEnemyPlayData.defeatedByAmount",
};

TEST_F(SavedFields, SurviveARestart) {
    for (bool flags : {false, true}) {
        StartAsNewPlayer();
        BeginRichRun();
        CheckThatAllClassesAreStored();
        GiveEachFieldAValue(flags);
        auto before = Stored();
        StartAgainAndStore();
        for (auto& [field, change] : before.DifferencesTo(Stored()))
            EXPECT_TRUE(changing.contains(field)) << field << change;
    }
    EXPECT_EQ(Log::ErrorCount(), errors);
}

// Begins a run that has a little of everything
void SavedFields::BeginRichRun() {
    for (auto& [id, achievement] : AchievementData::Achievements) AchievementManager::Instance()->UnlockAchievement(id);
    Restart(); // unlocks what the achievements give
    Find("Safe/Book/Bestiary")->SetActive(true);
    seed = "8765432100"; // starts a variant of the game
    BeginRun();
    NodeWith(RoomType::UNKNOWN); // stores all kinds of rooms
    RunStats last = *StaticGameData.CurrentRunStats;
    last.runId = "the last run";
    AssetLoading::Instance()->AddRunStats(last);
    for (auto relic : {"heal_on_peg_hits", "create_squirrels_on_pegs_hit"}) // with a countdown and a number of uses
        Relics()->AddRelic(Content::Get<Relic>(relic));
    for (auto orb : {"Orbbery-Lvl1", "VezudorivRed-Lvl1"}) Deck()->AddOrbToDeck(Content::Template(orb));
    SaveManager::RequestSave();

    auto map = DataSerializer::Load<MapControllerSaveData>("MapController", SaveType::RUN);
    map->_previousNodeName = map->_secretTunnelOverrideNodeName = MapController::instance->rootNode->object->name;
    auto events = RemainingNodesSaveData::Of(RemainingNodesSaveData::SCENARIOS);
    auto visited = RemainingNodesSaveData::Of(RemainingNodesSaveData::VISITED_SCENARIOS);
    visited->_mapNameList = {events->_mapNameList.back()};
    events->_mapNameList.pop_back();
}

void SavedFields::CheckThatAllClassesAreStored() {
    std::string stored = "\"RunNote\""; // belongs to another test
    for (auto file : AllFiles) stored += DataSerializer::SerializeToJson(file);
    for (auto type : TypeInfo::All()) {
        auto made = type->makeRecord ? type->makeRecord() : nullptr;
        bool isSaved =
            std::dynamic_pointer_cast<SaveObjectData>(made) || std::dynamic_pointer_cast<SeededMapNodeSaveData>(made);
        EXPECT_TRUE(!isSaved || stored.find('"' + type->name + '"') != stored.npos)
            << type->name << " isn't saved. BeginRichRun has to make the game save one.";
    }
}

void SavedFields::GiveEachFieldAValue(bool flags) {
    std::set<std::string> used; // fields that the game has set somewhere
    VisitRecords([&](const ValueType& type, void* value, const std::string& path) {
        std::string text = Serializer::ToNode(type, value).ToJson();
        if (text != "null" && text != "\"\"" && text != "[]" && text != "0") used.insert(path);
    });

    int64_t last = 0;
    std::map<std::string, int> counts;
    auto number = [&](const std::string& path) {
        auto limit = limits.find(path);
        if (limit == limits.end()) return ++last;
        auto [least, most] = limit->second;
        return int64_t(std::min(least + counts[path]++, most));
    };
    VisitRecords([&](const ValueType& type, void* value, const std::string& path) {
        using Kind = ValueType::Kind;
        auto put = [&](auto content) { Serializer::FromNode({content}, type, value); };
        if (type.kind >= Kind::Int && type.kind <= Kind::Double)
            put(number(path));
        else if (type.kind == Kind::Bool)
            put(flags && !limits.contains(path));
        else if (used.contains(path))
            return; // names, kinds and lists already fit together and have to stay so
        else if (type.kind == Kind::Text)
            put("text " + std::to_string(++last));
        else if (type.kind == Kind::Enum)
            put(type.enumeration->members.back().second);
        else if (type.element)
            type.resize(value, 1);
        else if (type.owned)
            for (auto known : TypeInfo::All())
                if (known->makeRecord && type.setOwned(value, known->makeRecord())) break;
    });
    // The rest of a random state follows from its first two numbers.
    VisitRecords([](const ValueType& type, void* value, const std::string&) {
        if (type.owned)
            if (auto state = std::dynamic_pointer_cast<SerializableRandomState>(type.owned(value))) state->InitState();
    });
}

// Deletes the loaded records first, so that only what the game itself knows gets saved.
void SavedFields::StartAgainAndStore() {
    for (auto file : AllFiles) DataSerializer::SaveFile(file);
    Restart();
    auto bestiary = Find("Safe/Book/Bestiary");
    bestiary->SetActive(true);
    DataSerializer::DeleteAll(SaveType::BASE);
    DataSerializer::DeleteAll(SaveType::STATS);
    bestiary->SetActive(false);
    Continue();
    DataSerializer::DeleteAll(SaveType::RUN);
    SaveManager::RequestSave();
    SaveManager::SaveCurrentVersion();
    AssetLoading::Instance()->SaveRunStats();
}

}
