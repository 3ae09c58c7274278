#pragma once

#include <atomic>
#include <filesystem>
#include <string>

// Shoots a stone at boards, from one side to the other, and prints a line for each: what it hits, how long it takes and
// what a designer has to change. Names are separated by commas. Returns how many boards there were.
int MeasureBoards(const std::string& names, int shots, int jobs, const std::filesystem::path& data,
                  const std::filesystem::path& pictures, std::atomic<int>& failed, std::atomic<float>& seconds);
