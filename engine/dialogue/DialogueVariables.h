#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/text/Numbers.h"

#include <string>

// What conversations know by name: {lostOrb} in a line, numOrbs > 2 as a condition. Numbers and flags stand here as
// texts: 12, true.
struct DialogueVariables {
    static inline OrderedMap<std::string, std::string> values;

    static void Set(const std::string& name, std::string value) { values[name] = std::move(value); }
    static void Set(const std::string& name, const char* value) { values[name] = value; }
    static void Set(const std::string& name, int value) { values[name] = std::to_string(value); }
    static void Set(const std::string& name, float value) { values[name] = NumberText(value); }
    static void Set(const std::string& name, bool value) { values[name] = value ? "true" : "false"; }

    // What was never set reads as an empty text, 0 and false; so does a text that is no number or flag.
    static std::string Text(const std::string& name) { return values.Get(name); }
    static float Number(const std::string& name);
    static int Whole(const std::string& name);
    static bool Flag(const std::string& name) { return values.Get(name) == "true"; }

    static std::string Fill(const std::string& text); // with the value of every {name}
};
