#pragma once

#include "engine/Engine.h"
#include "engine/input/InputSource.h"

class Button;

// The player's hand on the mouse and the keyboard. What it does counts from the next frame on.
class Hand {
public:
    void PointAt(Vec2 worldPosition);
    void Press(); // and let go
    void Type(const char* key);
    // Whether there is such a button to be seen that can be used.
    bool ClickButton(std::string_view name, const Ref<Object>& window = nullptr);
};
