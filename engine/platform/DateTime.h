#pragma once

#include "engine/core/Type.h"

#include <chrono>

// A moment as the player's own clock shows it.
struct DateTime {
    RECORD(microseconds)
    int64_t microseconds = 0; // since 1970; 0 is no date

    static DateTime Now();
    std::chrono::year_month_day Day() const;
    std::chrono::hh_mm_ss<std::chrono::seconds> TimeOfDay() const;
    bool operator==(const DateTime&) const = default;
};
