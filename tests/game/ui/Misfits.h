#pragma once

#include "engine/core/Object.h"

#include <string>
#include <vector>

// Texts on an interface that leave their box or the screen, or lie over one another, with what is wrong.
std::vector<std::string> Misfits(const Object& interface);
