#include "game/platform/AchievementManager.h"

#include "game/profile/PersistentPlayerData.h"

REGISTER(AchievementManager, DebugAchievementUnlocker);

Ref<AchievementManager> AchievementManager::Instance() {
    if (!_instance) Object::Make("AchievementManager")->Add<AchievementManager>();
    return _instance;
}

void AchievementManager::Created() {
    _instance = this;
    World::KeepAcrossScenes(*object);
    _unlocker = object->Add<DebugAchievementUnlocker>().Get();
    SetupAchievementData();
}

void AchievementManager::Initialize() {
    if (!_unlocker) Log::Error("We failed initializing the AchievementsManager");
}

void AchievementManager::UnlockAchievement(Achievement& achievement, bool updatePlayerData) {
    if (!AchievementsOn || achievement.Unlocked) return;
    _unlocker->UnlockAchievement(achievement);
    if (!updatePlayerData) return;
    OnAchievementUnlocked(achievement);
    PersistentPlayerData::Instance().UpdateAchievements();
}

void AchievementManager::UnlockAchievement(AchievementData::AchievementId id, bool updatePlayerData) {
    AchievementData::InitializeAchievements(); // an unlock can come before the profile is read
    UnlockAchievement(*AchievementData::Achievements[id], updatePlayerData);
}

void AchievementManager::SetupAchievementData() { _unlocker->SetupAchievementData(); }

int AchievementManager::GetNumberOfAchievementsUnlocked() const {
    auto& all = AchievementData::Achievements;
    return int(std::count_if(all.begin(), all.end(), [](auto& entry) { return entry.second->Unlocked; }));
}

void DebugAchievementUnlocker::SetupAchievementData() {
    Log::Info("Setting up achievement data... Debug achievements set to default.");
    Log::Info("Testing static achievement data...");
    for (auto& [id, achievement] : AchievementData::Achievements)
        if (id != achievement->Id)
            Log::Error("Achievement key " + std::string(NameOf(id)) + " does not match value " +
                       std::string(NameOf(achievement->Id)) + " in achievement data!");
}

void DebugAchievementUnlocker::UnlockAchievement(Achievement& achievement) {
    std::string name(NameOf(achievement.Id));
    Log::Info("Requested Achievement " + name + " unlock...");
    if (achievement.Unlocked) return;
    Log::Info("Achievement " + name + " unlocked!");
    achievement.Unlocked = true;
}
