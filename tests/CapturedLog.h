#pragma once

#include "engine/core/Log.h"

// What the program logs while this object exists.
class CapturedLog {
public:
    CapturedLog() = default;
    CapturedLog(const CapturedLog&) = delete;
    ~CapturedLog() { Log::Unlisten(_listening); }

    std::string text; // each entry ends with a line break
    int warnings = 0;

private:
    int _listening = Log::Listen([this](Log::Level level, const std::string& entry) {
        text += entry + "\n";
        warnings += level == Log::Level::Warning;
    });
};
