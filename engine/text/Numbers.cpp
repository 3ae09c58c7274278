#include "engine/text/Numbers.h"

#include <charconv>
#include <cmath>

namespace {

template <class Number, class... Format>
std::string Write(Number value, Format... format) {
    char text[400];
    return {text, std::to_chars(text, text + sizeof text, value, format...).ptr};
}

}

std::string NumberText(int64_t value) { return Write(value); }
std::string NumberText(int value) { return Write(value); }
std::string NumberText(float value) { return Write(value == 0 ? 0 : value, std::chars_format::fixed); }
std::string NumberText(double value) { return Write(value == 0 ? 0 : value, std::chars_format::fixed); }
std::string NumberText(float value, int decimals) { return Write(value, std::chars_format::fixed, decimals); }

std::string DurationText(double seconds) {
    int64_t all = int64_t(std::max(seconds, 0.0));
    char text[40];
    snprintf(text, sizeof text, "%02d:%02d:%02d", int(all / 3600), int(all / 60 % 60), int(all % 60));
    return text;
}
