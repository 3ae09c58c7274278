#include "tools/render/sounds/Song.h"

#include "tools/render/sounds/SoundFile.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <stdexcept>

namespace {

constexpr int Rate = 32000;

// A repeatable number from -1 to 1: players of flesh and blood are never quite even.
float Waver(size_t note, uint32_t kind) {
    uint32_t hash = (uint32_t(note) * 2654435761u ^ kind * 2246822519u) * 3266489917u;
    return float(hash >> 8 & 0xffff) / 32767.5f - 1;
}

}

Song::Song(const std::vector<TextLine>& lines) {
    std::map<std::string, Section> sections;
    Section* section = nullptr;
    auto find = [&](const TextLine& line, const std::string& name) -> const Section& {
        auto found = sections.find(name);
        if (found == sections.end()) line.Fail("there is no section " + name + " above");
        return found->second;
    };
    for (const TextLine& line : lines) {
        const std::string& word = line.words[0];
        if (line.Set({{"tempo", &_tempo, 30, 300},
                      {"beats", &_beats, 1, 12},
                      {"swing", &_swing, 0.3f, 0.8f},
                      {"loudness", &_loudness, -60, -5},
                      {"room", &_roomSeconds, 0.1f, 10}}))
            continue;
        if (word == "echo") {
            auto numbers = line.Numbers(2, 2, 0.01f, 16);
            _echoBeats = numbers[0], _echoStrength = std::min(numbers[1], 0.9f);
        } else if (word == "loop")
            _loops = true;
        else if (word == "instrument")
            ReadPart(line);
        else if (word == "section") {
            if (line.words.size() < 2 || line.words.size() > 3) line.Fail("a section has a name and maybe a model");
            Section model;
            if (line.words.size() == 3) model = find(line, line.words[2]);
            section = &(sections[line.words[1]] = model);
        } else if (word == "song") {
            for (size_t i = 1; i < line.words.size(); i++) AddSection(find(line, line.words[i]));
        } else if (section && (word == "chords" || _parts.count(word))) {
            Row row = ReadRow(line, *section);
            std::erase_if(*section, [&](const Row& other) { return other.part == word; });
            section->push_back(row);
        } else
            line.Fail("\"" + word + "\" means nothing here");
    }
    if (_notes.empty()) throw std::runtime_error(lines[0].file + ": no notes are played");
}

void Song::ReadPart(const TextLine& line) {
    if (line.words.size() < 3 || line.words.size() % 2 == 0) line.Fail("instrument name file, then words with a value");
    Part& part = _parts[line.words[1]];
    std::filesystem::path folder = std::filesystem::path(line.file).parent_path() / "instruments";
    std::vector<TextLine> others = part.instrument.Read(ReadText((folder / (line.words[2] + ".txt")).string()));
    for (const TextLine& other : others) {
        if (other.words[0] != "around" || other.words.size() != 2)
            other.Fail("\"" + other.words[0] + "\" means nothing");
        part.around = other.Note(other.words[1]);
    }
    for (size_t i = 3; i < line.words.size(); i += 2) {
        const std::string &word = line.words[i], &value = line.words[i + 1];
        if (word == "volume")
            part.volume = line.Number(value, -60, 20);
        else if (word == "pan")
            part.pan = line.Number(value, -1, 1);
        else if (word == "room")
            part.room = line.Number(value, 0, 2);
        else if (word == "echo")
            part.echo = line.Number(value, 0, 2);
        else if (word == "around")
            part.around = line.Note(value);
        else if (word == "shift")
            part.shift = int(line.Number(value, -36, 36));
        else
            line.Fail("\"" + word + "\" means nothing for an instrument");
    }
}

Song::Row Song::ReadRow(const TextLine& line, const Section& section) const {
    Row row{line.words[0], line, {}};
    if (line.words.size() == 3 && line.words[1] == "=") {
        for (const Row& other : section)
            if (other.part == line.words[2]) return {row.part, other.line, other.bars};
        line.Fail("there is no row " + line.words[2] + " above");
    }
    for (size_t i = 1; i < line.words.size(); i++) {
        std::string word = line.words[i];
        if (word == "|") {
            row.bars.emplace_back();
            continue;
        }
        if (row.bars.empty()) line.Fail("a row begins with |");
        // Brackets may touch the words that they hold.
        for (; word.size() > 1 && word[0] == '['; word.erase(0, 1)) row.bars.back().push_back("[");
        size_t closing = 0;
        for (; word.size() > 1 && word.back() == ']'; word.pop_back()) closing++;
        row.bars.back().push_back(word);
        row.bars.back().insert(row.bars.back().end(), closing, "]");
    }
    if (!row.bars.empty() && row.bars.back().empty()) row.bars.pop_back();
    if (row.bars.empty()) line.Fail("a row without bars");
    for (size_t i = 0; i < row.bars.size(); i++) {
        if (row.bars[i].empty()) line.Fail("an empty bar");
        if (row.bars[i] != std::vector<std::string>{"%"}) continue;
        if (i == 0) line.Fail("there is no bar to repeat");
        row.bars[i] = row.bars[i - 1];
    }
    return row;
}

// All words share the time equally; words in brackets share the time of one.
template <class Function>
void Song::Divide(const TextLine& line, const std::vector<std::string>& words, float start, float length,
                  Function&& function) const {
    std::vector<std::vector<std::string>> shares;
    int depth = 0;
    for (const std::string& word : words) {
        if (word == "]" && --depth < 0) line.Fail("a bracket closes that never opened");
        if (depth == 0 && word != "]") shares.emplace_back();
        if (word == "[") depth++;
        shares.back().push_back(word);
    }
    if (depth != 0) line.Fail("a bracket is never closed");
    length /= float(shares.size());
    for (std::vector<std::string>& share : shares) {
        if (share.size() == 1)
            function(share[0], start, length);
        else if (share.size() == 2)
            line.Fail("empty brackets");
        else
            Divide(line, {share.begin() + 1, share.end() - 1}, start, length, function);
        start += length;
    }
}

void Song::AddSection(const Section& section) {
    std::vector<Harmony> harmonies;
    size_t bars = 0;
    for (const Row& row : section) bars = std::max(bars, row.bars.size());
    auto forBars = [&](const Row& row, auto&& function) {
        if (bars % row.bars.size()) row.line.Fail("its bars don't fill the section evenly");
        for (size_t bar = 0; bar < bars; bar++)
            Divide(row.line, row.bars[bar % row.bars.size()], _end + float(bar) * _beats, _beats, function);
    };
    for (const Row& row : section)
        if (row.part == "chords")
            forBars(row, [&](const std::string& word, float start, float) {
                if (word != "-") harmonies.push_back({start, Chord(row.line, word)});
            });
    for (const Row& row : section)
        if (row.part != "chords")
            forBars(row, [&](const std::string& word, float start, float length) {
                AddNotes(row.line, _parts.at(row.part), word, start, length, harmonies);
            });
    _end += float(bars) * _beats;
}

void Song::AddNotes(const TextLine& line, const Part& part, const std::string& word, float start, float length,
                    const std::vector<Harmony>& harmonies) {
    if (word == ".") return;
    if (word == "-") {
        if (_notes.empty() || _notes.back().part != &part) line.Fail("there is no note to hold");
        float last = _notes.back().start;
        if (last + _notes.back().length < start - 0.001f) line.Fail("there is silence where a note should be held");
        for (size_t i = _notes.size(); i-- > 0 && _notes[i].part == &part && _notes[i].start == last;)
            _notes[i].length = start + length - last;
        return;
    }
    std::string text = word;
    float volume = 0;
    int octaves = 0;
    for (; text.size() > 1; text.pop_back()) {
        if (text.back() == '!')
            volume += 3;
        else if (text.back() == '?')
            volume -= 5;
        else if (text.back() == '\'')
            octaves++;
        else if (text.back() == ',')
            octaves--;
        else
            break;
    }
    auto add = [&](int pitch) { _notes.push_back({&part, start, length, pitch + part.shift + 12 * octaves, volume}); };
    if (text == "x") return add(part.around);
    bool isDegree = std::all_of(text.begin(), text.end(), [](char c) { return c >= '0' && c <= '9'; });
    if (text == "c" || text[0] == '^' || isDegree) {
        std::vector<int> voices;
        const Harmony* harmony = nullptr;
        for (const Harmony& each : harmonies) {
            if (each.start > start + 0.001f) break;
            harmony = &each;
            voices = each.chord.Voices(voices, part.around);
        }
        if (!harmony) line.Fail("no chord is given for " + word);
        if (isDegree) return add(harmony->chord.Degree(int(line.Number(text, 1, 21)), part.around));
        if (text == "c") {
            for (int voice : voices) add(voice);
            return;
        }
        size_t voice = size_t(line.Number(text.substr(1), 1, 12)) - 1;
        return add(voices[voice % voices.size()] + 12 * int(voice / voices.size()));
    }
    for (size_t from = 0; from <= text.size();) {
        size_t plus = std::min(text.find('+', from), text.size());
        add(line.Note(text.substr(from, plus - from)));
        from = plus + 1;
    }
}

float Song::Seconds(float beat) const {
    float whole = std::floor(beat), part = beat - whole;
    part = part < 0.5f ? part * 2 * _swing : _swing + (part - 0.5f) * 2 * (1 - _swing);
    return (whole + part) * 60 / _tempo;
}

// Brings every instrument to the same loudness first, so that volumes mean the same for all of them.
float Song::Calibration(const Part& part) const {
    Stereo note;
    note.Add(part.instrument.Play(float(part.around), 0.8f, Rate), 0, 1, 0);
    return -20 - LoudestMoment(note, Rate);
}

void Song::Render(const std::string& file) const {
    Stereo dry, toRoom, toEcho;
    std::map<const Part*, float> levels;
    for (auto& [name, part] : _parts) levels[&part] = part.volume + Calibration(part);
    std::map<std::tuple<const Part*, int, int>, Samples> played;
    for (size_t i = 0; i < _notes.size(); i++) {
        const Note& note = _notes[i];
        float start = Seconds(note.start), held = (Seconds(note.start + note.length) - start) * 0.94f;
        Samples& samples = played[{note.part, note.pitch, int(held * 1000)}];
        if (samples.empty()) samples = note.part->instrument.Play(float(note.pitch), held, Rate);
        float gain = std::pow(10.0f, (levels[note.part] + note.volume + Waver(i, 1)) / 20);
        size_t at = size_t((start + 0.004f * (1 + Waver(i, 2))) * Rate);
        dry.Add(samples, at, gain, note.part->pan);
        if (note.part->room > 0) toRoom.Add(samples, at, gain * note.part->room, note.part->pan);
        if (note.part->echo > 0) toEcho.Add(samples, at, gain * note.part->echo, note.part->pan);
    }
    auto addAll = [](Stereo& to, const Stereo& from) {
        to.Resize(std::max(to.Size(), from.Size()));
        for (size_t i = 0; i < from.Size(); i++) to.left[i] += from.left[i], to.right[i] += from.right[i];
    };
    if (toEcho.Size()) {
        Stereo repeats = Echo(toEcho, _echoBeats * 60 / _tempo, _echoStrength, Rate);
        addAll(dry, repeats);
        Scale(repeats, -9);
        addAll(toRoom, repeats);
    }
    if (toRoom.Size()) addAll(dry, Reverberate(toRoom, _roomSeconds, Rate));

    Scale(dry, _loudness - MeanLoudness(dry, Rate));
    Trim(dry, Rate);
    size_t length = size_t(Seconds(_end) * Rate), loopStart = 0;
    if (_loops) {
        // The end rings on over the beginning, which is played again for that; the loop goes back to where it has
        // died away.
        dry.Resize(std::max(dry.Size(), length));
        loopStart = std::min(dry.Size() - length, length);
        dry.Resize(length + loopStart);
        for (size_t i = 0; i < loopStart; i++) {
            dry.left[length + i] += dry.left[i];
            dry.right[length + i] += dry.right[i];
        }
    }
    TamePeaks(dry, Rate);
    WriteMusic(file, dry, Rate, loopStart);
}
