#pragma once

#include "engine/Engine.h"
#include "engine/platform/DateTime.h"

// Leaves the game for the login, from wherever the player is.
class MivomiLogoutButton : public Component {
    FIELDS(MivomiLogoutButton, Component)
    OPERATIONS(&MivomiLogoutButton::Click)

public:
    static void Logout();
    void Click() { Logout(); }
};

// Asks the publisher to close the account for good.
class MivomiCloseAccountBtn : public Component {
    FIELDS(MivomiCloseAccountBtn, Component)
    OPERATIONS(&MivomiCloseAccountBtn::CloseAccount)

public:
    struct CloseAccountUserInfo {
        RECORD(role_name, server_name, level, time)
        std::string role_name, server_name, level, time;
    };
    static std::string UserInfo(const std::string& name,
                                std::chrono::year_month_day today); // as the publisher reads it
    void CloseAccount();
};
