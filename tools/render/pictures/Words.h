#pragma once
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct Colour {
    double red = 0, green = 0, blue = 0, alpha = 1;
};

Colour Mix(Colour from, Colour to, double share);

// The names that descriptions use for colours.
class Palette {
public:
    void Add(const std::string& name, const std::string& value);
    Colour Find(const std::string& nameOrValue) const;

private:
    std::map<std::string, Colour> _colours;
};

// A few words and key=value pairs of a description. Code that reads them asks for what it knows;
// Finish then reports everything that wasn't asked for.
class Words {
public:
    Words(std::string_view text, const Palette& palette);

    std::string Next(const std::string& expected);
    Colour NextColour() { return _palette.Find(Next("a colour")); }
    bool Empty() const { return _next == _plain.size(); }

    // The value of a key, or the one given when the key is missing.
    std::string Text(const std::string& key, const std::string& otherwise);
    double Number(const std::string& key, double otherwise);
    Colour ColourOf(const std::string& key, Colour otherwise);
    // One word that switches something on.
    bool Flag(const std::string& word);

    void Finish() const;

private:
    const Palette& _palette;
    std::vector<std::string> _plain;
    size_t _next = 0;
    std::map<std::string, std::string> _pairs;
    std::vector<std::string> _known;
};

std::vector<std::string> Split(std::string_view text, char separator);
std::string Trim(std::string_view text);
double ToNumber(const std::string& text);
