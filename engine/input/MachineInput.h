#pragma once

#include "engine/core/Math.h"

union SDL_Event;

// Feeds what the machine's keyboard, mouse, touch screen and pads report.
namespace MachineInput {

// With `mouseIsFinger` the left mouse button touches the screen, to play a phone's game where there is none to touch.
void Start(bool mouseIsFinger);
void Stop();

// Anything else than input is left alone. The window's size in the units of mouse events and in pixels.
void Take(const SDL_Event& event, Vec2 windowSize, Vec2 pixels);

}
