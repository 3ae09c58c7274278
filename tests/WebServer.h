#pragma once

#include <arpa/inet.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

// Takes one request and gives a fixed answer; without one it stays silent.
class WebServer {
public:
    explicit WebServer(std::string answer) {
        _listening = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        bind(_listening, reinterpret_cast<sockaddr*>(&place), size);
        listen(_listening, 1);
        getsockname(_listening, reinterpret_cast<sockaddr*>(&place), &size);
        _port = ntohs(place.sin_port);
        _thread = std::thread([this, answer = std::move(answer)] { Serve(answer); });
    }
    ~WebServer() {
        if (_thread.joinable()) _thread.join();
        close(_listening);
    }
    std::string Address(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(_port) + path; }
    std::string Request() {
        _thread.join();
        return _request;
    }

private:
    void Serve(const std::string& answer) {
        int caller = accept(_listening, nullptr, nullptr);
        char part[512];
        while (!_request.ends_with("}")) {
            ssize_t size = recv(caller, part, sizeof part, 0);
            if (size <= 0) break;
            _request.append(part, size_t(size));
        }
        if (answer.empty())
            while (recv(caller, part, sizeof part, 0) > 0) {
            } // until the other side gives up
        send(caller, answer.data(), answer.size(), MSG_NOSIGNAL);
        close(caller);
    }
    int _listening = -1, _port = 0;
    std::string _request;
    std::thread _thread;
};
