#include "engine/input/ActionTable.h"

#include "engine/text/Numbers.h"

#include <SDL.h>
#include <algorithm>
#include <optional>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace {

using Device = Control::Device;
using Modifier = ControlBinding::Modifier;

// Pad buttons and axes in the order of their enumerations.
constexpr std::string_view padButtons[] = {"South",         "East",  "West",      "North",      "Select",
                                           "Guide",         "Start", "LeftStick", "RightStick", "LeftShoulder",
                                           "RightShoulder", "Up",    "Down",      "Left",       "Right"};
constexpr std::string_view padAxes[] = {"LeftX", "LeftY", "RightX", "RightY", "LeftTrigger", "RightTrigger"};
constexpr std::pair<std::string_view, Control> others[] = {
    {"Mouse.Left", {Device::MouseButton, 0}},  {"Mouse.Middle", {Device::MouseButton, 1}},
    {"Mouse.Right", {Device::MouseButton, 2}}, {"Mouse.Wheel", {Device::MouseWheel}},
    {"Mouse.Move", {Device::MouseMove}},       {"Touch", {Device::Touch}},
    {"Touch.Move", {Device::TouchMove}}};
constexpr std::pair<std::string_view, Modifier> modifiers[] = {
    {"Ctrl+", Modifier::Ctrl}, {"Shift+", Modifier::Shift}, {"Command+", Modifier::Command}};

bool TakePrefix(std::string_view& text, std::string_view prefix) {
    // A key may be called "-" itself.
    if (!text.starts_with(prefix) || text.size() == prefix.size()) return false;
    text.remove_prefix(prefix.size());
    return true;
}

std::optional<Control> ParseControl(std::string_view name) {
    for (auto& [known, control] : others)
        if (known == name) return control;
    if (TakePrefix(name, "Pad.")) {
        auto button = std::ranges::find(padButtons, name);
        if (button != std::end(padButtons)) return Control{Device::PadButton, int(button - std::begin(padButtons))};
        auto axis = std::ranges::find(padAxes, name);
        if (axis != std::end(padAxes)) return Control{Device::PadAxis, int(axis - std::begin(padAxes))};
        return std::nullopt;
    }
    Key key = InputSource::KeyNamed(name);
    if (key == Key::None) return std::nullopt;
    return Control{Device::Key, int(key)};
}

ControlBinding ParseBinding(std::string_view word, bool isAxis) {
    ControlBinding binding;
    std::string_view rest = word;
    if (isAxis && TakePrefix(rest, "-"))
        binding.direction = -1;
    else if (isAxis)
        TakePrefix(rest, "+");
    for (auto& [prefix, modifier] : modifiers)
        if (TakePrefix(rest, prefix)) binding.modifier = modifier;
    auto control = ParseControl(rest);
    if (!control) throw std::runtime_error("unknown control \"" + std::string(word) + "\"");
    binding.control = *control;
    return binding;
}

Action ParseAction(const std::string& line) {
    Action action;
    size_t colon = line.find(':');
    if (colon == std::string::npos) throw std::runtime_error("no colon after the action's name");
    std::istringstream head(line.substr(0, colon)), bindings(line.substr(colon + 1));
    std::vector<std::string> words;
    for (std::string word; head >> word;) words.push_back(word);
    if (words.size() < 2 || words.size() > 3 || (words[0] != "button" && words[0] != "axis"))
        throw std::runtime_error(
            "an action starts with \"button\" or \"axis\", its number if it has one, and its name");
    action.isAxis = words[0] == "axis";
    action.name = words.back();
    if (words.size() == 3) {
        action.id = ReadNumber<int>(words[1]).value_or(-1);
        if (action.id < 0) throw std::runtime_error("\"" + words[1] + "\" is no action number");
    }
    for (std::string word; bindings >> word;) action.bindings.push_back(ParseBinding(word, action.isAxis));
    return action;
}

}

std::vector<Action> ParseActions(const std::string& text, const std::string& file) {
    std::vector<Action> actions;
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        number++;
        line = line.substr(0, line.find('#'));
        if (line.find_first_not_of(" \t\r") == std::string::npos) continue;
        try {
            Action action = ParseAction(line);
            for (auto& other : actions)
                if (other.name == action.name || (action.id >= 0 && other.id == action.id))
                    throw std::runtime_error("the name or number of " + action.name + " is taken by " + other.name);
            actions.push_back(std::move(action));
        } catch (const std::runtime_error& error) {
            throw std::runtime_error(file + ":" + std::to_string(number) + ": " + error.what());
        }
    }
    return actions;
}

Key InputSource::KeyNamed(std::string_view name) {
    std::string spaced(name);
    if (spaced.size() > 1) std::ranges::replace(spaced, '_', ' ');
    return Key(SDL_GetScancodeFromName(spaced.c_str()));
}
