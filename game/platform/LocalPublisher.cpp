#include "game/platform/LocalPublisher.h"

#include "engine/platform/PhoneBridge.h"
#include "engine/storage/Serializer.h"
#include "game/platform/MivomiLoginMenu.h"
#include "game/platform/ZemboCallbackListerner.h"
#include "game/platform/ZemboSdkInterface.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

REGISTER(LocalPublisher);

namespace {

using Zembo = ZemboCallbackListerner;

// Knows whose role is new. Its port is free, as several games may run at once.
class RoleServer {
public:
    RoleServer() : _listening(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        auto* address = reinterpret_cast<sockaddr*>(&place);
        if (bind(_listening, address, size) || listen(_listening, 8) || getsockname(_listening, address, &size))
            throw std::runtime_error("There is no port for the role server");
        url = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/roles/create";
        _thread = std::thread([this] {
            for (int caller; (caller = accept(_listening, nullptr, nullptr)) >= 0; close(caller))
                Log::Guard([&] { Answer(caller); });
        });
    }
    ~RoleServer() {
        shutdown(_listening, SHUT_RDWR);
        if (_thread.joinable()) _thread.join();
        close(_listening);
    }
    std::string url;

private:
    static std::string BodyOf(int caller) {
        constexpr std::string_view Length = "Content-Length: ", End = "\r\n\r\n";
        std::string request;
        for (char part[1024];;) {
            if (size_t end = request.find(End); end != request.npos) {
                std::string body = request.substr(end + End.size());
                if (body.size() >= std::stoul(request.substr(request.find(Length) + Length.size()))) return body;
            }
            ssize_t size = recv(caller, part, sizeof part, 0);
            if (size <= 0) throw std::runtime_error("The role server got half a request");
            request.append(part, size_t(size));
        }
    }
    void Answer(int caller) {
        auto request = Serializer::FromJson<request_create_role>(BodyOf(caller));
        std::string body = Serializer::ToJson(response_create_role{_known.insert(request.role_id).second ? 1 : 0});
        std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) +
                             "\r\nConnection: close\r\n\r\n" + body;
        send(caller, answer.data(), answer.size(), MSG_NOSIGNAL);
    }

    int _listening;
    std::set<std::string> _known;
    std::thread _thread;
};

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
    static RoleServer roles;
    Get<MivomiLoginMenu>()->k_CreateRoleUrl = roles.url;
    for (auto& [method, callback] : methods) {
        auto answer = [name = std::string(method), type = std::string(callback), accounts = accounts](auto&) {
            auto failure = failures.find(name);
            bool fails = failure != failures.end();
            if (fails) failures.erase(failure);
            Message message{type, fails ? -1 : Zembo::StatusCode_Success, ""};
            if (name == "login") message.data = Serializer::ToJson(accounts[current % accounts.size()]);
            if (name == "logout" && !fails) current++;
            if (!type.empty()) PhoneBridge::Send(Serializer::ToJson(message));
        };
        PhoneBridge::Provide(ZemboSdkInterface::BridgeClass, method, answer);
    }
}
