#pragma once

#include "engine/Engine.h"

#include <deque>
#include <mutex>
#include <thread>

class Button;
class Label;
class ShowLogInLogger;

// The panel that shows the log: what it says can be copied, and it closes until there is something new.
class LoggerButtonHookup : public Component {
    FIELDS(LoggerButtonHookup, Component, copyButton, closeButton, text)

public:
    Ref<Button> copyButton, closeButton;
    Ref<Label> text;
    Ref<ShowLogInLogger> logger;

    void Created() override;
    void Enabled() override;
};

// Shows the log on the screen, for phones, where nobody sees it otherwise. It lives on an object that outlasts scenes.
class ShowLogInLogger : public Component {
    FIELDS(ShowLogInLogger, Component, disabled)

public:
    bool closed = true;
    bool disabled = true;
    void CloseLog() { closed = true; }
    void CopyLogToClipboard();

    void Enabled() override;
    void Disabled() override;
    void Frame() override;

private:
    void Take(Log::Level level, const std::string& line);
    void Add(const std::string& line);
    void Show() const;

    std::deque<std::string> _allLogs;
    std::string _lastLog;
    int _listening = 0;
    std::thread::id _mainThread;
    std::mutex _waitingLock;
    std::vector<std::string> _waiting; // errors of other threads, until the next frame
};
