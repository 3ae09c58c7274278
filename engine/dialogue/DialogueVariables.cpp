#include "engine/dialogue/DialogueVariables.h"

#include <charconv>

float DialogueVariables::Number(const std::string& name) { return NumberIn(Text(name)).value_or(0); }

std::optional<float> DialogueVariables::NumberIn(const std::string& text) {
    float number = 0;
    const char* end = text.data() + text.size();
    auto result = std::from_chars(text.data(), end, number);
    if (result.ec != std::errc() || result.ptr != end) return {};
    return number;
}

std::string DialogueVariables::Fill(const std::string& text) {
    std::string filled;
    size_t at = 0;
    for (size_t open = text.find('{'); open != std::string::npos; open = text.find('{', at)) {
        size_t close = text.find('}', open);
        if (close == std::string::npos) break;
        filled += text.substr(at, open - at) + Text(text.substr(open + 1, close - open - 1));
        at = close + 1;
    }
    return filled + text.substr(at);
}
