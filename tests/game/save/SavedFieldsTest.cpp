#include "engine/core/TypeList.h"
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

// Each field of each saved record is given a value of its own. Then the program starts again, continues the run and
// stores everything anew. Fields describe themselves, so that a new one is tested as well.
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
    static void LookThroughRecords(const auto& look) {
        for (auto& [name, record] : Records()) LookThroughFields(record->GetTypeInfo().Fields(), record, name, look);
    }
};

// The least and the greatest value, where not every one fits into a game. The first in a field is the least, and each
// further one is greater by one.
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

// Fields that come back with another value.
const std::set<std::string> changing = {
    "EnemySaveData.ResearchProgress",                        // follows from the enemy's other fields
    "RunStats.RunStatsSaveData.finalHp",                     // is the run's health
    "RunStats.RunStatsSaveData.maxHp",                       // likewise
    "RunStats.RunStatsSaveData.riredavurLevel",              // is the run's difficulty
    "RunStats.RunStatsSaveData.runTimerElapsedMilliseconds", // goes on
    "PermanentStats.historicEnemyPlayData.amountFought",     // nobody counts these four
    "PermanentStats.historicEnemyPlayData.meleeDamageReceived",
    "PermanentStats.historicEnemyPlayData.rangedDamageReceived",
    "PermanentStats.historicEnemyPlayData.defeatedByAmount",
};

TEST_F(SavedFields, ComeBack) {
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

// With a little of everything
void SavedFields::BeginRichRun() {
    for (auto& [id, achievement] : AchievementData::Achievements) AchievementManager::Instance()->UnlockAchievement(id);
    Restart(); // brings what goes with them
    Find("Safe/Book/Bestiary")->SetActive(true);
    seed = "8765432100"; // a variant
    BeginRun();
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
    std::string stored = "\"RunNote\""; // of another test
    for (auto file : AllFiles) stored += DataSerializer::SerializeToJson(file);
    for (auto type : RegisteredTypes()) {
        auto made = type->makeRecord ? type->makeRecord() : nullptr;
        bool isSaved =
            std::dynamic_pointer_cast<SaveObjectData>(made) || std::dynamic_pointer_cast<SeededMapNodeSaveData>(made);
        EXPECT_TRUE(!isSaved || stored.find('"' + type->name + '"') != stored.npos)
            << type->name << " isn't stored. BeginRichRun has to give the game a reason to.";
    }
}

void SavedFields::GiveEachFieldAValue(bool flags) {
    std::set<std::string> used; // somewhere, by the game
    LookThroughRecords([&](const ValueType& type, void* value, const std::string& place) {
        std::string text = Serializer::ToNode(type, value).ToJson();
        if (text != "null" && text != "\"\"" && text != "[]" && text != "0") used.insert(place);
    });

    int64_t last = 0;
    std::map<std::string, int> counts;
    auto number = [&](const std::string& place) {
        auto limit = limits.find(place);
        if (limit == limits.end()) return ++last;
        auto [least, most] = limit->second;
        return int64_t(std::min(least + counts[place]++, most));
    };
    LookThroughRecords([&](const ValueType& type, void* value, const std::string& place) {
        using Kind = ValueType::Kind;
        auto put = [&](auto content) { Serializer::FromNode({content}, type, value); };
        if (type.kind >= Kind::Int && type.kind <= Kind::Double)
            put(number(place));
        else if (type.kind == Kind::Bool)
            put(flags && !limits.contains(place));
        else if (used.contains(place))
            return; // names, kinds and lists have to fit together, and do
        else if (type.kind == Kind::Text)
            put("text " + std::to_string(++last));
        else if (type.kind == Kind::Enum)
            put(type.enumeration->members.back().second);
        else if (type.element)
            type.resize(value, 1);
        else if (type.owned)
            for (auto known : RegisteredTypes())
                if (known->makeRecord && type.setOwned(value, known->makeRecord())) break;
    });
    // The rest of a random state follows from its first two numbers.
    LookThroughRecords([](const ValueType& type, void* value, const std::string&) {
        if (type.owned)
            if (auto state = std::dynamic_pointer_cast<SerializableRandomState>(type.owned(value))) state->InitState();
    });
}

// What was read is deleted before, so that only what the game itself knows is stored.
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
