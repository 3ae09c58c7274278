#include "game/devtools/ShowLogInLogger.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/platform/Platform.h"

REGISTER(ShowLogInLogger, LoggerButtonHookup);

void LoggerButtonHookup::Created() { logger = World::Find<ShowLogInLogger>(true); }

void LoggerButtonHookup::Enabled() {
    if (!logger) return;
    auto canvas = object->GetInParents<Canvas>();
    canvas->takesPointer = true;
    Listen(copyButton->onClick, [this] { logger->CopyLogToClipboard(); });
    Listen(closeButton->onClick, [this, canvas] {
        logger->CloseLog();
        canvas->takesPointer = false;
        object->SetActive(false);
    });
}

void ShowLogInLogger::Enabled() {
    if (disabled) return Destroy();
    _mainThread = std::this_thread::get_id();
    _listening = Log::Listen([this](Log::Level level, const std::string& line) { Take(level, line); });
    Listen(World::OnSceneLoaded, [this](const std::string&, LoadMode) {
        if (!closed) Show();
    });
}

void ShowLogInLogger::Disabled() {
    if (_listening != 0) Log::Unlisten(std::exchange(_listening, 0));
}

void ShowLogInLogger::Take(Log::Level level, const std::string& line) {
    if (std::this_thread::get_id() == _mainThread) return Add(line);
    if (level < Log::Level::Error) return;
    std::lock_guard lock(_waitingLock);
    _waiting.push_back(line);
}

void ShowLogInLogger::Frame() {
    std::vector<std::string> waiting;
    {
        std::lock_guard lock(_waitingLock);
        waiting.swap(_waiting);
    }
    for (auto& line : waiting) Add(line);
}

void ShowLogInLogger::Add(const std::string& line) {
    std::string text = line + "\n";
    if (std::exchange(_lastLog, text) == text) return;
    _allLogs.push_back(text);
    closed = false;
    Show();
}

void ShowLogInLogger::Show() const {
    auto panel = World::Find<LoggerButtonHookup>(true);
    if (!panel) return;
    panel->object->SetActive(true);
    panel->text->text = _lastLog;
}

void ShowLogInLogger::CopyLogToClipboard() {
    std::string all;
    for (auto& line : _allLogs) all += line;
    Platform::SetClipboard(all);
}
