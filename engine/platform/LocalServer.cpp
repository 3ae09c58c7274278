#include "engine/platform/LocalServer.h"

#include "engine/core/Log.h"

#include <arpa/inet.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr std::string_view HeadEnd = "\r\n\r\n";

size_t LengthOfBody(const std::string& request) {
    constexpr std::string_view Length = "\r\nContent-Length: ";
    size_t stated = request.find(Length);
    return stated == std::string::npos ? 0 : std::stoul(request.substr(stated + Length.size()));
}

std::string Receive(int caller) {
    std::string request;
    for (char part[1024];;) {
        size_t head = request.find(HeadEnd);
        if (head != std::string::npos && request.size() >= head + HeadEnd.size() + LengthOfBody(request))
            return request;
        ssize_t size = recv(caller, part, sizeof part, 0);
        if (size <= 0) throw std::runtime_error("The local server got half a request");
        request.append(part, size_t(size));
    }
}

}

LocalServer::LocalServer(Answer answer) : _answer(std::move(answer)), _listening(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in place{}; // port 0: any free one, as several games may run at once
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    auto* address = reinterpret_cast<sockaddr*>(&place);
    if (bind(_listening, address, size) || listen(_listening, 8) || getsockname(_listening, address, &size)) {
        close(_listening);
        throw std::runtime_error("There is no port for a local server");
    }
    _port = ntohs(place.sin_port);
    _thread = std::thread([this] {
        for (int caller; (caller = accept(_listening, nullptr, nullptr)) >= 0; close(caller))
            Log::Guard([&] { Serve(caller); });
    });
}

void LocalServer::Stop() {
    if (!_thread.joinable()) return;
    shutdown(_listening, SHUT_RDWR);
    _thread.join();
    close(_listening);
}

void LocalServer::Serve(int caller) const {
    std::string answer = _answer(Receive(caller));
    if (answer.empty())
        for (char part[1]; recv(caller, part, sizeof part, 0) > 0;) continue;
    send(caller, answer.data(), answer.size(), MSG_NOSIGNAL);
}

std::string LocalServer::Address(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(_port) + path;
}

std::string LocalServer::BodyOf(const std::string& request) {
    return request.substr(request.find(HeadEnd) + HeadEnd.size());
}

std::string LocalServer::Page(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\nConnection: close\r\n\r\n" + body;
}
