#include "tests/game/foundation/SavedGame.h"

#include "engine/core/ContentFolder.h"
#include "engine/input/InputSource.h"
#include "engine/storage/Preferences.h"
#include "game/deck/DeckManager.h"
#include "game/foundation/IFileSystemInterface.h"
#include "game/foundation/SaveManager.h"
#include "game/foundation/StaticGameData.h"
#include "game/platform/AchievementManager.h"

#include <filesystem>
#include <fstream>
#include <sstream>

void ReadControls() {
    std::ostringstream controls;
    controls << std::ifstream(ContentFolder() / "input.txt").rdbuf();
    InputSource::ReadActions(controls.str(), "input.txt");
}

SavedGame::SavedGame() : _usualFolder(Files::DataFolder()) {
    std::string folder = std::filesystem::temp_directory_path() / "kobbin-save-XXXXXX";
    Files::SetDataFolder(mkdtemp(folder.data()));
    Content::Open({{"test.txt", R"(
asset EnemyData SlimeData
    LocKey slime
asset EnemyData MoleData
    LocKey mole
asset Bestiary Bestiary
    enemyDataList SlimeData MoleData
asset FloatVariable MaxPlayerHealth
    _initialValue 60
asset FloatVariable PlayerHealth
    _initialValue 60
    _maxVariable MaxPlayerHealth
)"}});
    Restart();
}

SavedGame::~SavedGame() {
    World::Reset();
    std::filesystem::remove_all(Files::DataFolder());
    Files::SetDataFolder(_usualFolder);
    Preferences::Reload();
}

void SavedGame::Restart() {
    World::Reset();
    Preferences::Reload();
    DataSerializer::Forget();
    DataSerializer::SetSaveInterface(nullptr);
    DataSerializer::PlayerUnionID.clear();
    PersistentPlayerData::Forget();
    StaticGameData::Reset();
    DeckManager::completeDeck.clear();
    AchievementData::Achievements.Clear();
    AchievementManager::AchievementsOn = true;
    SaveManager::SaveFileCorruptionDetector::Instance() = {};
    DataSerializer::Setup();
}
