#include "tests/player/Player.h"

#include <atomic>
#include <charconv>
#include <iostream>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

struct Options {
    int seed = 1, jobs = 1, battles = 5;
    std::filesystem::path pictures;
};

constexpr const char* help = "  --battles N     to play, 5 unless told otherwise\n"
                             "  --seed N        the same one gives the same battles\n"
                             "  --jobs N        games that run at the same time\n"
                             "  --pictures DIR  for pictures of what happens\n";

Options ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; i += 2) {
        std::string_view name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        auto number = [&](int& into) {
            auto [end, error] = std::from_chars(value.begin(), value.end(), into);
            return error == std::errc() && end == value.end() && into > 0;
        };
        bool understood = name == "--battles"    ? number(options.battles)
                          : name == "--seed"     ? number(options.seed)
                          : name == "--jobs"     ? number(options.jobs)
                          : name == "--pictures" ? !(options.pictures = value).empty()
                                                 : false;
        if (!understood) throw std::runtime_error("Cannot play with " + std::string(name) + "\n" + help);
    }
    return options;
}

// What the games that run at the same time share.
struct Tally {
    std::atomic<int> begun = 0, failed = 0;
    std::atomic<float> seconds = 0; // of game time
};

void Print(int number, const BattleReport& report) {
    static constexpr const char* results[] = {"not finished", "won", "lost"};
    char line[400];
    std::snprintf(line, sizeof line, "%d %s: %s, %d shots, %d turns, %d discards, %.0f health lost, %.0f s%s%s\n",
                  number, report.battle.empty() ? "no battle" : report.battle.c_str(), results[report.result],
                  report.shots, report.turns, report.discards, report.healthLost, report.seconds,
                  report.fault.empty() ? "" : ". FAILED: ", report.fault.c_str());
    std::cout << line << std::flush;
}

// One game after another battle's end until all battles are begun. False when it got stuck and has to start anew.
bool Play(const Options& options, int series, const std::filesystem::path& data, Tally& tally) {
    std::unique_ptr<Player> player;
    for (int number; (number = ++tally.begun) <= options.battles;) {
        if (!player) player = std::make_unique<Player>(options.seed * 1000 + series, data, options.pictures);
        BattleReport report = player->PlayBattle(number);
        Print(number, report);
        tally.seconds = tally.seconds + report.seconds;
        if (!report.fault.empty()) tally.failed++;
        if (report.result == BattleReport::Unfinished) return false;
    }
    return true;
}

// Each game has a process of its own, so that a crash ends only that one.
void StartGame(const Options& options, int series, const std::filesystem::path& folder, Tally& tally) {
    if (fork() != 0) return;
    auto data = folder / std::to_string(series);
    std::filesystem::create_directories(data);
    try {
        Play(options, series, data, tally);
    } catch (const std::exception& error) {
        std::cout << error.what() << std::endl;
        _exit(1);
    }
    _exit(0);
}

int Run(const Options& options) {
    if (!options.pictures.empty()) std::filesystem::create_directories(options.pictures);
    char folder[] = "/tmp/kobbin-player-XXXXXX";
    if (!mkdtemp(folder)) throw std::runtime_error("There is no room for saved games in /tmp");
    void* shared = mmap(nullptr, sizeof(Tally), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Tally& tally = *new (shared) Tally;

    int series = 0;
    while (series < std::min(options.jobs, options.battles)) StartGame(options, series++, folder, tally);
    for (int status; wait(&status) > 0;) {
        if (status != 0) {
            tally.failed++;
            std::cout << "A game crashed" << (WIFSIGNALED(status) ? " with signal " : " with result ")
                      << (WIFSIGNALED(status) ? WTERMSIG(status) : WEXITSTATUS(status)) << std::endl;
        }
        if (tally.begun < options.battles) StartGame(options, series++, folder, tally);
    }
    std::filesystem::remove_all(folder);

    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    double busy = used.ru_utime.tv_sec + used.ru_stime.tv_sec + (used.ru_utime.tv_usec + used.ru_stime.tv_usec) * 1e-6;
    std::cout << int(tally.seconds / std::max(busy, 0.001)) << " times as fast as a player\n"
              << options.battles << " played, " << tally.failed << " failed" << std::endl;
    return tally.failed == 0 ? 0 : 1;
}

}

int main(int count, char** arguments) {
    try {
        return Run(ReadOptions(count, arguments));
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
