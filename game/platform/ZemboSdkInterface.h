#pragma once

#include "engine/Engine.h"

// What the publisher's SDK can be asked for. It answers with messages, which ZemboCallbackListerner takes. A call that
// can't be made is logged and returns false: only starting and logging in need it to go on.
class ZemboSdkInterface : public Component {
    FIELDS(ZemboSdkInterface, Component)

public:
    static constexpr const char* BridgeClass = "com.halvanegames.kobbincn.mivomi.ZemboSdkCenter";

    static bool init(const std::string& merchantId, const std::string& appId, const std::string& serverId,
                     const std::string& appKey, const std::string& sandboxKey);
    static bool login() { return callSdkApi("login"); }
    static bool logout() { return callSdkApi("logout"); }
    static bool startHeartbeat() { return callSdkApi("start"); }
    static bool stopHeartbeat() { return callSdkApi("stop"); }
    static bool createRole(const std::string& roleName, const std::string& roleId) {
        return callSdkApi("createRole", {roleId, roleName});
    }
    static bool notifyZone(const std::string& serverId, const std::string& serverName, const std::string& roleId,
                           const std::string& roleName) {
        return callSdkApi("notifyZone", {serverId, serverName, roleId, roleName});
    }
    static bool closeAccountWithUserInfo(const std::string& json) {
        return callSdkApi("closeAccountWithUserInfo", {json});
    }
    static bool showToast(const std::string& text) { return callSdkApi("showToast", {text}); }
    static bool getSdkType() { return callSdkApi("getSdkType"); }
    static bool getChannelId() { return callSdkApi("getChannelId"); }
    static bool isRealNameAuth() { return callSdkApi("isRealNameAuth"); }
    static bool getUserInfo([[maybe_unused]] const std::string& accessKey) { return callSdkApi("getUserInfo"); }
    static bool accountProtect() { return callSdkApi("accountProtect"); }
    static bool showAgreementWithLicence() { return callSdkApi("showAgreementWithLicence"); }
    static bool showAgreementWithPrivacy() { return callSdkApi("showAgreementWithPrivacy"); }
    static bool showGeetestView() { return callSdkApi("showGeetestView"); }
    static bool androidFingerprint() { return callSdkApi("getFingerprint"); }
    static bool androidCheckLogin() { return callSdkApi("checkLogin"); }
    static bool androidExit() { return callSdkApi("exit"); }

private:
    static bool callSdkApi(const std::string& method, const std::vector<std::string>& arguments = {});
};
