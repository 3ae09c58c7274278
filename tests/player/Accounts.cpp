#include "tests/player/Accounts.h"

#include "engine/interface/Label.h"
#include "game/enemies/EnemyData.h"
#include "game/foundation/ListExtensions.h"
#include "game/platform/AchievementData.h"
#include "game/platform/MivomiSkinPanel.h"
#include "game/platform/UIMenuManager.h"
#include "game/profile/AssetLoading.h"
#include "game/profile/PersistentPlayerData.h"
#include "tests/player/Hand.h"

#include <thread>

void Accounts::LogIn() {
    std::this_thread::sleep_for(std::chrono::milliseconds(50)); // the role server answers by its own clock
    bool consents = UIMenuManager::HasAcceptPrivacy();
    switch (_step) {
    case Fresh: // a hurried hand may need it more than once
        if (consents)
            _hand.UseButton("Toggle");
        else
            _step = Refused;
        break;
    case Refused: // it has to tell why there is no way in
        if (World::FindByName("Tip") && World::FindByName("Tip")->Get<Label>()->color.a > 0)
            _step = Known;
        else
            _hand.UseButton("Enter");
        break;
    case Known:
        _hand.UseButton(consents ? "Enter" : "Toggle");
        break;
    }
}

bool Accounts::Dress() {
    auto wardrobe = World::Find<MivomiSkinPanel>();
    if (!wardrobe || _dressed) return false;
    if (PersistentPlayerData::Instance().KobbinSkinIndex == 2) return !(_dressed = true);
    return _hand.UseButton("Summer") || _hand.UseButton("Open", wardrobe->object);
}

std::string Accounts::Progress() {
    using enum AchievementData::AchievementId;
    // The main menu gives them for what the bestiary holds.
    constexpr std::array foundInMenu{FULLY_UNLOCK_MONSTER_IN_BESTIARY, CARD_DROP_OBTAINED};
    auto& profile = PersistentPlayerData::Instance();
    std::string progress = "look " + std::to_string(profile.KobbinSkinIndex) + ", levels";
    for (auto& [each, level] : profile.RiredavurLevels) progress += " " + std::to_string(level);
    progress += ", progress";
    for (int each : {profile.VuzorivaProgress, profile.ZarirodeProgress, profile.VidavezezoProgress})
        progress += " " + std::to_string(each);
    for (auto& [id, achievement] : AchievementData::Achievements)
        if (achievement->Unlocked && !Contains(foundInMenu, id)) progress += ", " + std::string(NameOf(id));
    return progress + ", " + std::to_string(AssetLoading::Instance()->RunStats.size()) + " runs";
}

int Accounts::Kills() {
    int kills = 0;
    for (auto& [key, enemy] : AssetLoading::Instance()->EnemyDataTable) kills += enemy->Killed;
    return kills;
}
