#pragma once

#include "engine/core/Type.h"

// Every class registered with REGISTER, sorted by name.
std::vector<const TypeInfo*> RegisteredTypes();
