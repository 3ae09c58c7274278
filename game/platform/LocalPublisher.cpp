#include "game/platform/LocalPublisher.h"

#include "engine/platform/LocalServer.h"
#include "engine/platform/PhoneBridge.h"
#include "engine/storage/Serializer.h"
#include "game/platform/MivomiLoginMenu.h"
#include "game/platform/ZemboCallbackListerner.h"
#include "game/platform/ZemboSdkInterface.h"

REGISTER(LocalPublisher);

namespace {

using Zembo = ZemboCallbackListerner;

// What the role server answers: whether the role is new.
std::string CreateRole(const std::string& request, std::set<std::string>& known) {
    auto role = Serializer::FromJson<request_create_role>(LocalServer::BodyOf(request));
    return LocalServer::Page(Serializer::ToJson(response_create_role{known.insert(role.role_id).second ? 1 : 0}));
}

struct Message {
    RECORD(callbackType, code, data)
    std::string callbackType;
    int code = 0;
    std::string data;
};

// The methods of the SDK and the messages that they bring; some bring none.
constexpr std::pair<const char*, std::string_view> methods[] = {
    {"init", Zembo::CALLBACKTYPE_INIT},
    {"login", Zembo::CALLBACKTYPE_LOGIN},
    {"logout", Zembo::CALLBACKTYPE_LOGOUT},
    {"start", ""},
    {"stop", ""},
    {"createRole", ""},
    {"notifyZone", ""},
    {"closeAccountWithUserInfo", Zembo::CALLBACKTYPE_CLOSEACCOUNTWITHUSERINFO},
    {"showToast", ""},
    {"getSdkType", Zembo::CALLBACKTYPE_SDKTYPE},
    {"getChannelId", Zembo::CALLBACKTYPE_CHANNELID},
    {"isRealNameAuth", Zembo::CALLBACKTYPE_ISREALNAMEAUTH},
    {"getUserInfo", Zembo::CALLBACKTYPE_GETUSERINFO},
    {"accountProtect", Zembo::CALLBACKTYPE_ACCOUNTPROTECT},
    {"showAgreementWithLicence", Zembo::CALLBACKTYPE_AGREEMENTWITHLICENCE},
    {"showAgreementWithPrivacy", Zembo::CALLBACKTYPE_AGREEMENTWITHPRIVACY},
    {"showGeetestView", Zembo::CALLBACKTYPE_GEETESTVIEW},
    {"getFingerprint", Zembo::CALLBACKTYPE_FINGERPRINT},
    {"checkLogin", Zembo::CALLBACKTYPE_ISLOGIN},
    {"exit", Zembo::CALLBACKTYPE_EXIT},
};

}

void LocalPublisher::Created() {
    static LocalServer roles(
        [known = std::set<std::string>()](const std::string& request) mutable { return CreateRole(request, known); });
    Get<MivomiLoginMenu>()->k_CreateRoleUrl = roles.Address("/roles/create");
    for (auto& [method, callback] : methods) {
        auto answer = [name = std::string(method), type = std::string(callback), accounts = accounts](auto&) {
            auto failure = failures.find(name);
            bool fails = failure != failures.end();
            if (fails) failures.erase(failure);
            Message message{type, fails ? -1 : Zembo::StatusCode_Success, ""};
            if (name == "login") {
                message.data = Serializer::ToJson(accounts[current % accounts.size()]);
                loggedIn |= !fails;
            }
            if (name == "logout" && !fails && std::exchange(loggedIn, false)) current++;
            if (!type.empty()) PhoneBridge::Send(Serializer::ToJson(message));
        };
        PhoneBridge::Provide(ZemboSdkInterface::BridgeClass, method, answer);
    }
}
