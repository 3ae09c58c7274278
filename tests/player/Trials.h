#pragma once

#include "game/map/MapDataBattle.h"
#include "tests/player/Games.h"

#include <stdexcept>

// What is measured in a game of its own.
struct Trial {
    char name[48] = {}; // in content
    char fault[160] = {};
    float seconds = 0;
    bool over = false;
};

// All that are measured one after the other. Their games share them.
template <class Kind>
struct Trials {
    static constexpr int Most = 400;
    int count = 0;
    Kind all[Most];

    Kind& Add(const std::string& name) {
        if (count == Most) throw std::runtime_error("There is too much to measure");
        Kind& trial = all[count++];
        name.copy(trial.name, sizeof trial.name - 1);
        return trial;
    }

    // The list needs the content, which is open in games only. Each is printed in its order, as soon as it is over.
    void Play(int jobs, const std::function<void()>& list, const std::function<void(int)>& play,
              const std::function<void(int)>& print, std::atomic<int>& failed, std::atomic<float>& seconds) {
        std::fflush(stdout); // or each game would print it once more
        PlayGames(
            1, 1, [&](int) { list(); }, [&](int, bool crashed) { failed = failed + (crashed ? 1 : 0); });
        int printed = 0;
        PlayGames(count, jobs, play, [&](int game, bool crashed) {
            Trial& trial = all[game];
            if (crashed) std::snprintf(trial.fault, sizeof trial.fault, "crashed");
            if (*trial.fault) failed++;
            seconds = seconds + trial.seconds;
            trial.over = true;
            for (; printed < count && all[printed].over; printed++) print(printed);
        });
    }
};

// On a board, three that walk and one that flies. They hit softly and can take anything.
Ref<MapDataBattle> MakeTrialBattle(const char* board);
