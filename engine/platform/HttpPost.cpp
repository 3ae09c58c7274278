#include "engine/platform/HttpPost.h"

#include <algorithm>
#include <atomic>
#include <charconv>
#include <cstring>
#include <netdb.h>
#include <poll.h>
#include <stdexcept>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;
constexpr size_t LongestAnswer = 1 << 20;

struct Place {
    std::string host, port, path;
};

Place ReadAddress(const std::string& address) {
    constexpr std::string_view Scheme = "http://";
    if (!address.starts_with(Scheme)) throw std::runtime_error("not an http address: " + address);
    std::string rest = address.substr(Scheme.size());
    size_t slash = std::min(rest.find('/'), rest.size());
    std::string server = rest.substr(0, slash), path = rest.substr(slash);
    size_t colon = std::min(server.find(':'), server.size());
    Place place{server.substr(0, colon), colon < server.size() ? server.substr(colon + 1) : "80", path};
    if (place.path.empty()) place.path = "/";
    if (place.host.empty()) throw std::runtime_error("an address without a server: " + address);
    return place;
}

class Socket {
public:
    Socket(const Place& place, Clock::time_point end) : _end(end) {
        addrinfo wanted{}, *found = nullptr;
        wanted.ai_socktype = SOCK_STREAM;
        if (getaddrinfo(place.host.c_str(), place.port.c_str(), &wanted, &found) != 0)
            throw std::runtime_error("unknown server " + place.host);
        std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> all(found, freeaddrinfo);
        for (addrinfo* one = found; one; one = one->ai_next)
            if (Connect(*one)) return;
        throw std::runtime_error("cannot reach " + place.host);
    }
    ~Socket() { Close(); }
    Socket(const Socket&) = delete;

    void Send(std::string_view text) {
        while (!text.empty()) {
            Wait(POLLOUT);
            ssize_t sent = send(_handle, text.data(), text.size(), MSG_NOSIGNAL);
            if (sent < 0) throw std::runtime_error("the server does not listen");
            text.remove_prefix(size_t(sent));
        }
    }
    std::string ReadToEnd() {
        std::string text;
        char part[4096];
        while (text.size() <= LongestAnswer) {
            Wait(POLLIN);
            ssize_t size = recv(_handle, part, sizeof part, 0);
            if (size < 0) throw std::runtime_error("the connection broke");
            if (size == 0) return text;
            text.append(part, size_t(size));
        }
        throw std::runtime_error("the answer is too long");
    }

private:
    bool Connect(const addrinfo& to) {
        Close();
        _handle = socket(to.ai_family, to.ai_socktype | SOCK_NONBLOCK, to.ai_protocol);
        if (_handle < 0) return false;
        if (connect(_handle, to.ai_addr, to.ai_addrlen) == 0) return true;
        if (errno != EINPROGRESS) return false;
        Wait(POLLOUT);
        int error = 0;
        socklen_t size = sizeof error;
        getsockopt(_handle, SOL_SOCKET, SO_ERROR, &error, &size);
        return error == 0;
    }
    void Wait(short what) {
        auto left = std::chrono::ceil<std::chrono::milliseconds>(_end - Clock::now());
        pollfd socket{_handle, what, 0};
        if (left.count() <= 0 || poll(&socket, 1, int(left.count())) <= 0)
            throw std::runtime_error("the server takes too long");
    }
    void Close() {
        if (_handle >= 0) close(std::exchange(_handle, -1));
    }
    int _handle = -1;
    Clock::time_point _end;
};

std::string Lower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    return text;
}

// The body of "HTTP/1.1 200 OK", headers, an empty line and the body.
std::string ReadAnswer(const std::string& text) {
    size_t end = text.find("\r\n\r\n");
    int status = 0;
    size_t space = text.find(' ');
    if (end == text.npos || !text.starts_with("HTTP/") || space > end ||
        std::from_chars(&text[space + 1], text.data() + end, status).ec != std::errc())
        throw std::runtime_error("the answer makes no sense");
    if (status < 200 || status > 299) throw std::runtime_error("the server answers with " + std::to_string(status));

    std::string body = text.substr(end + 4), head = Lower(text.substr(0, end));
    constexpr std::string_view Length = "\r\ncontent-length:";
    if (size_t at = head.find(Length); at != head.npos) {
        size_t length = std::strtoul(&head[at + Length.size()], nullptr, 10);
        if (body.size() < length) throw std::runtime_error("the answer breaks off");
        body.resize(length);
    }
    return body;
}

}

struct HttpPost::Exchange {
    std::atomic<bool> done = false;
    std::string answer, error;
};

HttpPost::HttpPost(const std::string& address, const Headers& headers, const std::string& body,
                   std::chrono::milliseconds patience)
    : _exchange(std::make_shared<Exchange>()) {
    // Nobody waits for the thread: looking up a server's name can take long and can't be ended.
    std::thread([=, exchange = _exchange] {
        try {
            Place place = ReadAddress(address);
            Socket socket(place, Clock::now() + patience);
            // With this version the answer comes in one piece and ends with the connection.
            std::string request = "POST " + place.path + " HTTP/1.0\r\nHost: " + place.host + "\r\n";
            for (auto& [name, value] : headers) request += name + ": " + value + "\r\n";
            request += "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
            socket.Send(request);
            exchange->answer = ReadAnswer(socket.ReadToEnd());
        } catch (const std::exception& error) {
            exchange->error = error.what();
        }
        exchange->done = true;
    }).detach();
}

bool HttpPost::IsDone() const { return _exchange->done; }
bool HttpPost::HasFailed() const { return IsDone() && !_exchange->error.empty(); }
const std::string& HttpPost::Answer() const { return _exchange->answer; }
const std::string& HttpPost::Error() const { return _exchange->error; }
