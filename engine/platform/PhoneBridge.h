#pragma once

#include "engine/core/Event.h"

#include <functional>
#include <string>
#include <vector>

// The way to code on the phone's own side, such as a publisher's. Its static methods take texts; what they have to say
// comes back as messages, one JSON text each. On other machines, functions of this program stand in for them:
//
//     PhoneBridge::Provide("com.shop.Center", "login", [](auto&) { PhoneBridge::Send(R"({"code": 1})"); });
namespace PhoneBridge {

using Arguments = std::vector<std::string>;
using Method = std::function<void(const Arguments& arguments)>;

void Provide(const std::string& className, const std::string& method, Method function); // an empty one takes it away
// Throws std::runtime_error when there is no such method.
void CallStatic(const std::string& className, const std::string& method, const Arguments& arguments);

inline Event<const std::string&> OnMessage;
void Send(std::string json); // from the other side: arrives in the next frame

}
