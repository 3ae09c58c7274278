#include "engine/platform/PhoneBridge.h"

#include "engine/platform/Platform.h"

#include <map>
#include <stdexcept>

namespace {
std::map<std::pair<std::string, std::string>, PhoneBridge::Method> methods;
}

void PhoneBridge::Provide(const std::string& className, const std::string& method, Method function) {
    if (function)
        methods[{className, method}] = std::move(function);
    else
        methods.erase({className, method});
}

void PhoneBridge::CallStatic(const std::string& className, const std::string& method, const Arguments& arguments) {
    auto found = methods.find({className, method});
    if (found == methods.end()) throw std::runtime_error("This machine has no " + className + "." + method);
    Method function = found->second; // which may provide another one
    function(arguments);
}

void PhoneBridge::Send(std::string json) {
    Platform::CallNextFrame([json = std::move(json)] { OnMessage(json); });
}
