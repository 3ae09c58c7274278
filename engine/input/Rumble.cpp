#include "engine/input/Input.h"

#include <SDL.h>
#include <algorithm>

void Input::Rumble(float left, float right, float seconds) {
    auto level = [](float part) { return Uint16(std::clamp(part, 0.0f, 1.0f) * 0xffff); };
    for (int device = 0; device < SDL_NumJoysticks(); device++)
        if (auto pad = SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(device)))
            SDL_GameControllerRumble(pad, level(left), level(right), Truncate(seconds * 1000));
}
