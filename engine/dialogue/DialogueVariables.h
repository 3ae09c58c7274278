#pragma once

#include "engine/core/OrderedMap.h"

#include <string>

// What conversations know by name: {lostOrb} in a line, numOrbs > 2 as a condition. Numbers and flags stand here as
// texts: 12, true.
struct DialogueVariables {
    static inline OrderedMap<std::string, std::string> values;

    static void Set(const std::string& name, std::string value) { values[name] = std::move(value); }
    static void Set(const std::string& name, const char* value) { values[name] = value; }
    static void Set(const std::string& name, int value) { values[name] = std::to_string(value); }
    static void Set(const std::string& name, bool value) { values[name] = value ? "true" : "false"; }
};
