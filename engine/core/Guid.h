#pragma once

#include <string>

// An identifier that nobody else has: 36 characters with hyphens. It never draws from the game's random numbers.
std::string NewGuid();
