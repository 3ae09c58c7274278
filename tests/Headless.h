#pragma once

#include "engine/platform/StartOptions.h"

// For the whole program without window and sound, in a scene with nothing in it.
inline StartOptions Headless() {
    StartOptions options;
    options.headless = true;
    options.scene = "TestEmpty";
    return options;
}
