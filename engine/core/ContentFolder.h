#pragma once

#include <filesystem>
#include <string>
#include <vector>

// Where pictures, fonts, sounds and texts lie: KOBBIN_CONTENT, else `content` beside the program.
const std::filesystem::path& ContentFolder();

// The names and texts of all .txt files in a part of it, in the order of their names.
std::vector<std::pair<std::string, std::string>> ContentTexts(const std::string& part);
