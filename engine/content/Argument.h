#pragma once

#include "engine/content/ContentNode.h"
#include "engine/core/Operation.h"

namespace Content {

// A word as an operation takes it: a number, true or false, the asset or template of that name, none, else a text.
// "=12" is the text 12.
Value Argument(const ContentNode& node, const std::string& word);

}
