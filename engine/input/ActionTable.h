#pragma once

#include "engine/input/InputSource.h"

#include <string>
#include <vector>

// Something on a device that has a value: a key, a button, a stick's axis.
struct Control {
    enum class Device { Key, MouseButton, MouseWheel, MouseMove, Touch, TouchMove, PadButton, PadAxis };
    Device device = Device::Key;
    int number = 0;
};

struct ControlBinding {
    Control control;
    // -1 where the control pushes an axis the other way.
    float direction = 1;
    // A key of the keyboard that has to be held as well: Ctrl, Shift or Command.
    enum class Modifier { None, Ctrl, Shift, Command } modifier = Modifier::None;
};

struct Action {
    std::string name;
    int id = -1;
    bool isAxis = false;
    std::vector<ControlBinding> bindings;
};

// The text holds a line for each action, say
//     button 9 UISubmit: Return Space Pad.South
//     axis 2 Horizontal: -Left +Right Pad.LeftX
//     button CopySeed: Ctrl+C
// Throws std::runtime_error with file and line on any mistake.
std::vector<Action> ParseActions(const std::string& text, const std::string& file);
