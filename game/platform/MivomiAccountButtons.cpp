#include "game/platform/MivomiAccountButtons.h"

#include "engine/storage/Serializer.h"
#include "game/platform/MivomiLoginMenu.h"
#include "game/platform/UIMenuManager.h"
#include "game/platform/ZemboSdkInterface.h"
#include "game/run/KobbinSceneLoader.h"
#include "game/save/DataSerializer.h"

REGISTER(MivomiLogoutButton, MivomiCloseAccountBtn);

void MivomiLogoutButton::Logout() {
    ZemboSdkInterface::logout();
    UIMenuManager::RefusePrivacy();
    MivomiLoginMenu::SilenceMusic();
    KobbinSceneLoader::Instance()->LoadScene(KobbinSceneLoader::Scene::LOGIN_MENU);
}

std::string MivomiCloseAccountBtn::UserInfo(const std::string& name, std::chrono::year_month_day today) {
    char date[16];
    std::snprintf(date, sizeof date, "%04d-%02u-%02u", int(today.year()), unsigned(today.month()),
                  unsigned(today.day()));
    return "[" + Serializer::ToJson(CloseAccountUserInfo{name, MivomiLoginMenu::k_ServerName, "0", date}) + "]";
}

void MivomiCloseAccountBtn::CloseAccount() {
    ZemboSdkInterface::closeAccountWithUserInfo(UserInfo(DataSerializer::PlayerName, DateTime::Now().Day()));
}
