#pragma once

#include <SDL.h>

// What SDL needs to know to add a pad that isn't there, with all sticks and buttons.
inline SDL_VirtualJoystickDesc VirtualPad() {
    SDL_VirtualJoystickDesc pad{};
    pad.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    pad.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    pad.naxes = SDL_CONTROLLER_AXIS_MAX;
    pad.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    return pad;
}
