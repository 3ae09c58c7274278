#include "game/platform/AchievementData.h"

#include "engine/text/Localization.h"
#include "game/platform/AchievementManager.h"

using Id = AchievementData::AchievementId;

std::vector<Id> AchievementData::SortedIds() {
    std::vector<Id> ids;
    for (auto& [name, number] : DescribeEnum(static_cast<Id*>(nullptr)).members) ids.push_back(Id(number));
    std::sort(ids.begin(), ids.end());
    return ids;
}

void AchievementData::InitializeAchievements() {
    if (!Achievements.empty()) return;
    for (Id id : SortedIds()) Achievements[id] = std::make_shared<Achievement>(id);
    AchievementManager::Instance()->SetupAchievementData();
}

bool AchievementData::IsUnlocked(Id id) {
    auto* achievement = Achievements.Find(id);
    return achievement && (*achievement)->Unlocked;
}

static std::string Translated(Id id, std::string_view suffix) {
    return Localization::Text("Achievements/NEW_ACHIEVEMENT_16_" + std::string(NameOf(id)) + std::string(suffix));
}
std::string Achievement::Name() const { return Translated(Id, "_NAME"); }
std::string Achievement::Description() const { return Translated(Id, "_DESC"); }
