#include "tools/render/sounds/Chord.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace {

struct Kind {
    int third, fifth, seventh;
    std::vector<int> degrees;
};
const std::map<std::string, Kind> kinds = {
    {"", {4, 7, 11, {1, 3, 5}}},         {"m", {3, 7, 10, {1, 3, 5}}},       {"7", {4, 7, 10, {1, 3, 5, 7}}},
    {"maj7", {4, 7, 11, {1, 3, 5, 7}}},  {"m7", {3, 7, 10, {1, 3, 5, 7}}},   {"6", {4, 7, 11, {1, 3, 5, 6}}},
    {"m6", {3, 7, 10, {1, 3, 5, 6}}},    {"dim", {3, 6, 9, {1, 3, 5, 7}}},   {"m7b5", {3, 6, 10, {1, 3, 5, 7}}},
    {"aug", {4, 8, 10, {1, 3, 5}}},      {"sus4", {5, 7, 10, {1, 3, 5}}},    {"sus2", {2, 7, 10, {1, 3, 5}}},
    {"7sus4", {5, 7, 10, {1, 3, 5, 7}}}, {"9", {4, 7, 10, {2, 3, 5, 7}}},    {"m9", {3, 7, 10, {2, 3, 5, 7}}},
    {"maj9", {4, 7, 11, {2, 3, 5, 7}}},  {"add9", {4, 7, 11, {1, 2, 3, 5}}}, {"madd9", {3, 7, 10, {1, 2, 3, 5}}},
    {"mmaj7", {3, 7, 11, {1, 3, 5, 7}}}, {"5", {7, 7, 10, {1, 5}}}};

int Nearest(int note, int around) { return note + 12 * int(std::lround((around - note) / 12.0)); }

}

Chord::Chord(const TextLine& line, const std::string& name) {
    auto pitch = [&](std::string text) {
        text[0] = char(std::tolower(text[0]));
        return line.Note(text + "4") % 12;
    };
    auto rootLength = [](const std::string& text) {
        return text.size() > 1 && (text[1] == '#' || text[1] == 'b') ? size_t{2} : size_t{1};
    };
    size_t slash = name.find('/');
    std::string upper = name.substr(0, slash);
    size_t length = rootLength(upper);
    auto kind = kinds.find(upper.size() < length ? "?" : upper.substr(length));
    if (kind == kinds.end()) line.Fail("\"" + name + "\" is no chord");
    _root = _bass = pitch(upper.substr(0, length));
    if (slash != std::string::npos) _bass = pitch(name.substr(slash + 1));
    _scale[2] = kind->second.third;
    _scale[4] = kind->second.fifth;
    _scale[6] = kind->second.seventh;
    _degrees = kind->second.degrees;
}

int Chord::Degree(int degree, int around) const {
    if (degree == 1) return Nearest(_bass, around);
    return Nearest(_root, around) + _scale[(degree - 1) % 7] + 12 * ((degree - 1) / 7);
}

std::vector<int> Chord::Voices(const std::vector<int>& before, int around) const {
    std::vector<int> best;
    double bestCost = std::numeric_limits<double>::max();
    // Every note of the chord may be the lowest; the others follow closely above it.
    for (int lowest : _degrees) {
        for (int octave : {-12, 0, 12}) {
            std::vector<int> voices;
            for (int degree : _degrees) voices.push_back(_root + _scale[degree - 1]);
            int first = Nearest(_root + _scale[lowest - 1], around - 4) + octave;
            for (int& voice : voices) voice = first + ((voice - first) % 12 + 12) % 12;
            std::sort(voices.begin(), voices.end());
            double middle = 0, cost = 0;
            for (int voice : voices) middle += double(voice) / double(voices.size());
            cost += 0.7 * std::abs(middle - around);
            for (size_t i = 0; i < voices.size() && !before.empty(); i++)
                cost += std::abs(voices[i] - before[std::min(i, before.size() - 1)]);
            if (cost < bestCost) bestCost = cost, best = voices;
        }
    }
    return best;
}
