#pragma once

#include "engine/Engine.h"

// Takes the messages of the publisher's SDK and leads them to the login scene or out of the running game. It lives on
// when the login scene is gone: an account can become invalid at any time.
class ZemboCallbackListerner : public Component {
    FIELDS(ZemboCallbackListerner, Component)

public:
    static constexpr int StatusCode_Success = 10010;
    static constexpr std::string_view CALLBACKTYPE_INIT = "init", CALLBACKTYPE_SDKTYPE = "sdkType",
                                      CALLBACKTYPE_CHANNELID = "channelId", CALLBACKTYPE_FINGERPRINT = "fingerprint",
                                      CALLBACKTYPE_ISLOGIN = "isLogin", CALLBACKTYPE_LOGIN = "login",
                                      CALLBACKTYPE_LOGOUT = "logout", CALLBACKTYPE_GETUSERINFO = "getUserInfo",
                                      CALLBACKTYPE_ACCOUNTPROTECT = "accountProtect",
                                      CALLBACKTYPE_AGREEMENTWITHLICENCE = "agreementWithLicence",
                                      CALLBACKTYPE_AGREEMENTWITHPRIVACY = "agreementWithPrivacy",
                                      CALLBACKTYPE_GEETESTVIEW = "geetestView",
                                      CALLBACKTYPE_ACCOUNTINVALID = "AccountInvalid",
                                      CALLBACKTYPE_ISREALNAMEAUTH = "isRealNameAuth", CALLBACKTYPE_EXIT = "exit",
                                      CALLBACKTYPE_QUIT = "quit",
                                      CALLBACKTYPE_CLOSEACCOUNTWITHUSERINFO = "CloseAccountWithUserInfo";

    void OnZemboSdkCallback(const std::string& json);
    virtual void OnInitCallback(int code, const std::string& data);
    virtual void OnExitCallback(int code, const std::string& data);
    void OnLoginCallback(int code, const std::string& data);
    void OnLogoutCallback(int code, const std::string& data);
    void OnAccountInvalidCallback(int code, const std::string& data);
    void OnCloseAccountCallback(int code, const std::string& data);
    void OnAgreementCallback(int code, const std::string& data);

    void Created() override;

private:
    static inline Ref<ZemboCallbackListerner> _instance;
};
