#pragma once

#include "engine/platform/LocalServer.h"

// Gives one fixed answer and keeps the request; without an answer it stays silent.
class WebServer {
public:
    explicit WebServer(const std::string& answer)
        : _server([this, answer](const std::string& request) {
              _request = request;
              return answer;
          }) {}
    std::string Address(const std::string& path) const { return _server.Address(path); }
    std::string Request() {
        _server.Stop();
        return _request;
    }

private:
    std::string _request;
    LocalServer _server;
};
