#pragma once

#include <string>

// Where the built content lies: the environment variable KOBBIN_CONTENT, else "content" beside the program.
std::string ContentFolder();
