#include "game/save/MigrationManager.h"

#include "engine/storage/Preferences.h"
#include "game/profile/PermanentStatsSaveData.h"
#include "game/profile/PersistentPlayerData.h"
#include "game/settings/SettingsManager.h"

using SaveType = DataSerializer::SaveType;

void MigrationManager::CheckAndRunMigrations(Version from) {
    struct Step {
        Version version;
        const char* name;
        void (*run)();
    };
    const Step steps[] = {
        {{1, 0}, "DeleteRunDataFromBaseFile", &DeleteRunDataFromBaseFile},
        {{1, 2}, "CleanupRunStatistics", &CleanupRunStatistics},
        {{1, 3}, "ForceTwoTimesSpeed", &ForceTwoTimesSpeed},
    };
    for (const Step& step : steps) {
        if (step.version < from) continue;
        Log::Info("Found migration " + std::string(step.name) + " for version " + std::to_string(step.version.major) +
                  "." + std::to_string(step.version.minor));
        step.run();
    }
}

void MigrationManager::DeleteRunDataFromBaseFile() {
    Log::Info("Fetching run data in base file for deletion...");
    int deleted = 0;
    for (auto& [key, record] : SaveDictionary(DataSerializer::GetData(SaveType::BASE)))
        if (record && record->DeleteOnLose()) {
            DataSerializer::DeleteKey(key, SaveType::BASE);
            deleted++;
        }
    Log::Info("Deleted " + std::to_string(deleted) + " objects from the base save file!");
}

void MigrationManager::CleanupRunStatistics() {
    if (auto stats = DataSerializer::Load(PermanentStats::PermanentStatsSaveData::KEY, SaveType::BASE)) {
        stats->Delete();
        Log::Info("Deleted existing permanent stats");
    }
    auto& profile = PersistentPlayerData::Instance();
    profile.PermanentStats().Clear();
    profile.SavePersistentData();
}

void MigrationManager::ForceTwoTimesSpeed() {
    Preferences::SetFloat("SpeedupLevel", 2);
    if (auto settings = SettingsManager::Instance()) settings->SpeedupLevel = 2;
}
