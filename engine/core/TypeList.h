#pragma once

#include "engine/core/Type.h"

// Every class that REGISTER makes known, in the order of their names.
std::vector<const TypeInfo*> RegisteredTypes();
