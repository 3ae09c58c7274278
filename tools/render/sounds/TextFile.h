#pragma once

#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

// A line of a sound or music file: the words on it and where it stands. All complaints name file and line.
struct TextLine {
    std::string file;
    int number = 0;
    std::vector<std::string> words;

    [[noreturn]] void Fail(const std::string& message) const;
    float Number(const std::string& word, float min, float max) const;
    // Takes the number after a setting's name. False when the line's first word is none of these names.
    struct Setting {
        const char* name;
        float* value;
        float min, max;
    };
    bool Set(std::initializer_list<Setting> settings) const;
    // The numbers after the first word; fails unless there are that many.
    std::vector<float> Numbers(size_t least, size_t most, float min, float max) const;
    // A note like c4, f#3 or bb2 as a number of half tones; c4 is 60.
    int Note(const std::string& word) const;
};

// The lines with words on them. A # after a space or at the start of a line begins a remark.
std::vector<TextLine> ReadText(const std::string& file);

// A value over time, written as its first value and then time:value pairs: 3000 0.1:800 0.4:200.
class Curve {
public:
    Curve(float value = 0) : _points{{0, value}} {}
    Curve(const TextLine& line, size_t firstWord, float min, float max);
    float At(float seconds) const;

private:
    std::vector<std::pair<float, float>> _points;
};
