#pragma once

#include <chrono>
#include <string>

// Numbers as texts: the same in every language, without separators.
std::string NumberText(int64_t value);
std::string NumberText(int value);
std::string NumberText(float value); // the shortest form that reads back the same: 1, 1.5, 0.3
std::string NumberText(double value);
std::string NumberText(float value, int decimals); // rounded: 0.50
std::string DurationText(double seconds);          // hh:mm:ss
// As the player's system writes dates; 2026-12-24 when it has no way of its own.
std::string DateText(std::chrono::year_month_day day);
