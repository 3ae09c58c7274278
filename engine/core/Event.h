#pragma once

#include "engine/core/Log.h"

#include <cstring>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

// Ends when it is destroyed. A handler taken away in the middle of a raise still runs in that raise, unless the
// subscription itself is gone.
class Subscription {
public:
    struct Handler {
        bool silenced = false;
        virtual ~Handler() = default;
        virtual void Disconnect() = 0;
    };
    Subscription() = default;
    explicit Subscription(std::shared_ptr<Handler> handler) : _handler(std::move(handler)) {}
    Subscription(Subscription&&) = default;
    Subscription& operator=(Subscription&& other) {
        End();
        _handler = std::move(other._handler);
        return *this;
    }
    ~Subscription() { End(); }

    void End() {
        if (!_handler) return;
        _handler->silenced = true;
        Disconnect();
    }
    // Unlike End, lets a raise that is under way still call the handler.
    void Disconnect() {
        if (auto handler = std::exchange(_handler, nullptr)) handler->Disconnect();
    }
    const Handler* Get() const { return _handler.get(); }

private:
    std::shared_ptr<Handler> _handler;
};

// A list of handlers, called in the order of subscription. Classes name their events after what happened:
//     using ShotComplete = Event<>;
//     static inline ShotComplete OnShotComplete;
template <class... Args>
class Event {
public:
    using Function = std::function<void(Args...)>;

    // Components use Listen instead, which ties the subscription to their life.
    [[nodiscard]] Subscription Add(Function function) { return Subscription(Connect(std::move(function))); }

    void operator()(Args... args) const { Call(Snapshot(), args...); }

    explicit operator bool() const { return _list && !_list->handlers->empty(); }
    void Clear() {
        if (_list) _list->handlers = std::make_shared<Handlers>();
    }

    // A copied object starts without subscribers.
    Event() = default;
    Event(const Event&) {}
    Event& operator=(const Event&) { return *this; }

protected:
    struct Entry;
    using Handlers = std::vector<std::shared_ptr<Entry>>;
    // Whoever subscribes during a raise waits for the next one.
    std::shared_ptr<const Handlers> Snapshot() const { return _list ? _list->handlers : nullptr; }
    static void Call(const std::shared_ptr<const Handlers>& handlers, const Args&... args) {
        if (!handlers) return;
        for (const auto& handler : *handlers)
            if (!handler->silenced) Log::Guard([&] { handler->function(args...); });
    }
    struct List {
        std::shared_ptr<Handlers> handlers = std::make_shared<Handlers>();
        // Changes a copy when somebody is calling the handlers.
        Handlers& Change() {
            if (handlers.use_count() > 1) handlers = std::make_shared<Handlers>(*handlers);
            return *handlers;
        }
    };
    struct Entry : Subscription::Handler {
        Function function;
        std::weak_ptr<List> list;
        void Disconnect() override {
            if (auto current = list.lock())
                std::erase_if(current->Change(), [this](const auto& entry) { return entry.get() == this; });
        }
    };

private:
    std::shared_ptr<Subscription::Handler> Connect(Function function) {
        if (!_list) _list = std::make_shared<List>();
        auto entry = std::make_shared<Entry>();
        entry->function = std::move(function);
        entry->list = _list;
        _list->Change().push_back(entry);
        return entry;
    }
    std::shared_ptr<List> _list;
};
