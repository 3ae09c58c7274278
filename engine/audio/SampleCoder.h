#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

// Music in four bits a sample. The next sample is guessed from the last four; stored is only how far the guess was off,
// as one of sixteen distances times a scale that a group of samples shares. Each miss teaches the guess a little.
// Encoder and decoder learn the same, in whole numbers only.
struct SampleCoder {
    static constexpr int GroupFrames = 20;
    static constexpr std::array<int, 16> Distances = {16,  51,  90,  131,  179,  237,  307,  400,
                                                      -16, -51, -90, -131, -179, -237, -307, -400};
    static constexpr std::array<int, 16> Scales = {1, 2, 4, 7, 12, 20, 33, 55, 90, 145, 230, 360, 560, 880, 1400, 2200};

    std::array<int16_t, 4> last{}, weights{0, 0, -8192, 16384};

    int Guess() const {
        int sum = 0;
        for (int i = 0; i < 4; i++) sum += weights[i] * last[i] / 4;
        return sum >> 11;
    }
    int16_t Next(int scale, int code) { return Next(Guess(), scale, code); }
    int16_t Next(int guess, int scale, int code) {
        int miss = Distances[code] * Scales[scale] / 32, lesson = miss / 16;
        for (int i = 0; i < 4; i++)
            weights[i] = static_cast<int16_t>(std::clamp(weights[i] + (last[i] < 0 ? -lesson : lesson), -32768, 32767));
        last = {last[1], last[2], last[3], static_cast<int16_t>(std::clamp(guess + miss, -32768, 32767))};
        return last[3];
    }
};
