#pragma once

#include <filesystem>

// Where pictures, fonts, sounds and texts lie: KOBBIN_CONTENT, else `content` beside the program.
const std::filesystem::path& ContentFolder();
