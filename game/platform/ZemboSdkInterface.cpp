#include "game/platform/ZemboSdkInterface.h"

#include "engine/platform/PhoneBridge.h"

REGISTER(ZemboSdkInterface);

bool ZemboSdkInterface::init(const std::string& merchantId, const std::string& appId, const std::string& serverId,
                             const std::string& appKey, [[maybe_unused]] const std::string& sandboxKey) {
    Log::Info("init");
    return callSdkApi("init", {merchantId, appId, serverId, appKey});
}

bool ZemboSdkInterface::callSdkApi(const std::string& method, const std::vector<std::string>& arguments) {
    try {
        PhoneBridge::CallStatic(BridgeClass, method, arguments);
        return true;
    } catch (const std::exception& error) {
        Log::Warning("The publisher's SDK can't be asked for " + method + ": " + error.what());
        return false;
    }
}
