#pragma once

#include "engine/Engine.h"
#include "engine/view/SpriteValue.h"

// What lies ahead of the room that the player is in, from left to right. The map tells.
struct WaysOn {
    struct Way {
        const Sprite* icon = nullptr;
        Color color;
    };
    static inline std::function<std::vector<Way>()> source;
    static std::vector<Way> Get() { return source ? source() : std::vector<Way>(); }
};
