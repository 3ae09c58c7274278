#pragma once

#include "engine/core/Component.h"

class Image;

// The picture tagged "Curtain" covers the whole screen while the player comes to a room or leaves it. Meanwhile the
// game can't be paused. Its end is told only as long as the owner lives.
struct SceneCurtain {
    static Ref<Image> Picture(); // none in scenes without one
    static void Lift(const Ref<Component>& owner, float duration, std::function<void()> lifted = {});
    static void Fall(const Ref<Component>& owner, float duration, std::function<void()> fallen, float alpha = 1);
    // Out of the room, as soon as the player has closed every window: unless nobody is left to go.
    static void FallWhenFree(const Ref<Component>& owner, float duration, std::function<void()> fallen);
    static void Remove(); // at once
};
