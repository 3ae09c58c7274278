#include "engine/input/Input.h"

#include <emscripten.h>

// SDL leaves it to the browser. Tests play in Node.js, which has no gamepads.
// clang-format off
EM_JS(void, RumblePads, (float left, float right, float milliseconds), {
    const how = { strongMagnitude: Math.min(left, 1), weakMagnitude: Math.min(right, 1), duration: milliseconds };
    const pads = globalThis.navigator?.getGamepads?.() ?? [];
    for (const pad of pads) pad?.vibrationActuator?.playEffect("dual-rumble", how).catch(() => {});
})
// clang-format on

void Input::Rumble(float left, float right, float seconds) { RumblePads(left, right, seconds * 1000); }
