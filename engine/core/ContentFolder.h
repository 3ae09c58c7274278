#pragma once

#include <filesystem>
#include <string>
#include <vector>

// Where pictures, fonts, sounds and texts lie: KOBBIN_CONTENT, else `content` beside the program.
const std::filesystem::path& ContentFolder();

// The names and texts of all .txt files in a folder, in the order of their names, which begin as told.
std::vector<std::pair<std::string, std::string>> TextsIn(const std::filesystem::path& folder, const std::string& name);
// Those in a part of the content.
std::vector<std::pair<std::string, std::string>> ContentTexts(const std::string& part);

// The edition that is played: a folder in `editions`, none for the common game.
inline std::string contentEdition;
// All that describes objects. Those of the edition come last and replace the common ones of the same name.
std::vector<std::pair<std::string, std::string>> ObjectTexts();
bool OfEdition(const std::string& file);
