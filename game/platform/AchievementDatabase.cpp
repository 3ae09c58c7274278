#include "game/platform/AchievementDatabase.h"

REGISTER(AchievementDatabase);

const AchievementEntry* AchievementDatabase::GetAchievement(AchievementData::AchievementId id) {
    if (!achievementLookupDictionary) LoadAchievementDictionary();
    auto* entry = achievementLookupDictionary->Find(id);
    if (entry) entry->Unlocked = AchievementData::IsUnlocked(id);
    return entry;
}

void AchievementDatabase::LoadAchievementDictionary() {
    AchievementData::InitializeAchievements(); // a banner can come before the profile is read
    achievementLookupDictionary.emplace();
    for (const AchievementEntry& entry : achievementList) {
        if (!AchievementData::Achievements.Contains(entry.Id))
            Log::Warning("Did not find achievement in Database " + std::string(NameOf(entry.Id)) +
                         " in achievements in code");
        else if (!achievementLookupDictionary->Contains(entry.Id))
            (*achievementLookupDictionary)[entry.Id] = entry;
    }
}

std::pair<int, int> AchievementDatabase::GetProgression() const {
    auto unlocked = [](const AchievementEntry& entry) { return AchievementData::IsUnlocked(entry.Id); };
    return {int(std::count_if(achievementList.begin(), achievementList.end(), unlocked)), int(achievementList.size())};
}
