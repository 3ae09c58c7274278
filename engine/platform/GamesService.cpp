#include "engine/platform/GamesService.h"

#include "engine/platform/Platform.h"

#include <algorithm>

namespace {

std::unique_ptr<GamesService> current;

}

GamesService& GamesService::Current() {
    if (!current) Use(std::make_unique<LocalGamesService>(Files::Combine(Files::DataFolder(), "games service")));
    return *current;
}

void GamesService::Use(std::unique_ptr<GamesService> service) { current = std::move(service); }

// A file holds the description, a line's end and the bytes.

std::string LocalGamesService::PathOf(const std::string& name) const {
    std::string safe = name;
    std::ranges::replace(safe, '/', '_');
    return Files::Combine(_folder, safe + ".game");
}

LocalGamesService::Stored LocalGamesService::Load(const std::string& name) const {
    Stored stored{{name, "", Files::LastWriteTime(PathOf(name))}, {}};
    auto file = Files::Read(PathOf(name));
    if (!file) return stored;
    auto end = std::ranges::find(*file, uint8_t('\n'));
    stored.game.description.assign(file->begin(), end);
    if (end != file->end()) stored.bytes.assign(end + 1, file->end());
    return stored;
}

bool LocalGamesService::Store(const std::string& name, const std::string& description, const Bytes& bytes) const {
    Bytes file(description.begin(), description.end());
    std::ranges::replace(file, uint8_t('\n'), uint8_t(' '));
    file.push_back('\n');
    file.insert(file.end(), bytes.begin(), bytes.end());
    return Files::Write(PathOf(name), file);
}

void LocalGamesService::StoreElsewhere(const std::string& name, const std::string& description, const Bytes& bytes) {
    if (!Files::Exists(PathOf(name))) { // nothing to be in conflict with
        Store(name, description, bytes);
        return;
    }
    auto now = std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now());
    _elsewhere[name] = {{name, description, now}, bytes};
}

GamesService::Status LocalGamesService::Next(Call call) {
    if (call != Call::SignIn && !_user.authenticated) return Status::NotSignedIn;
    auto& failures = _failures[call];
    if (failures.empty()) return Status::Success;
    Status status = failures.front();
    failures.pop_front();
    return status;
}

void LocalGamesService::SignIn(Answer<Status> answer) {
    Status status = Next(Call::SignIn);
    _user = status == Status::Success ? User{"Player", "local", true} : User{};
    Platform::CallNextFrame([=] { answer(status); });
}

void LocalGamesService::LoadAchievements(Answer<const std::vector<AchievementState>&> answer) {
    std::vector<AchievementState> states;
    for (auto& [id, completed] : achievements) states.push_back({id, completed});
    Platform::CallNextFrame([=] { answer(states); });
}

void LocalGamesService::ReportProgress(const std::string& achievement, double percent, Answer<bool> answer) {
    bool accepted = Next(Call::ReportProgress) == Status::Success;
    if (accepted && percent >= 100) achievements[achievement] = true;
    Platform::CallNextFrame([=] { answer(accepted); });
}

void LocalGamesService::AnswerOpen(const std::string& name, const Answer<Status, FoundGame>& answer) {
    FoundGame found;
    if (!answersWithoutGames) found = std::make_shared<SavedGame>(Load(name).game);
    answer(Status::Success, found);
}

void LocalGamesService::Open(const std::string& name, Source source, Strategy strategy,
                             Answer<Status, FoundGame> answer) {
    auto choose = [strategy](const Conflict& conflict) {
        bool original = strategy == Strategy::UseOriginal;
        auto& chosen = original ? conflict.original : conflict.unmerged;
        conflict.resolve(chosen, chosen.description, original ? conflict.originalBytes : conflict.unmergedBytes);
    };
    Open(name, source, choose, std::move(answer));
}

void LocalGamesService::Open(const std::string& name, Source, Answer<const Conflict&> onConflict,
                             Answer<Status, FoundGame> answer) {
    Status status = Next(Call::Open);
    Platform::CallNextFrame([=, this] {
        if (status != Status::Success) return answer(status, nullptr);
        auto other = _elsewhere.extract(name);
        if (other.empty()) return AnswerOpen(name, answer);
        auto resolve = [=, this](const SavedGame&, const std::string& description, const Bytes& bytes) {
            Store(name, description, bytes);
        };
        auto [original, originalBytes] = Load(name);
        onConflict({original, other.mapped().game, originalBytes, other.mapped().bytes, resolve});
        AnswerOpen(name, answer);
    });
}

void LocalGamesService::Read(const SavedGame& game, Answer<Status, const Bytes&> answer) {
    Status status = Next(Call::Read);
    Bytes bytes = status == Status::Success ? Load(game.name).bytes : Bytes();
    Platform::CallNextFrame([=] { answer(status, bytes); });
}

void LocalGamesService::Commit(const SavedGame& game, const std::string& description, const Bytes& bytes,
                               Answer<Status, FoundGame> answer) {
    Status status = Next(Call::Commit);
    if (status == Status::Success && !Store(game.name, description, bytes)) status = Status::Refused;
    FoundGame stored;
    if (status == Status::Success) stored = std::make_shared<SavedGame>(Load(game.name).game);
    Platform::CallNextFrame([=] { answer(status, stored); });
}

void LocalGamesService::Delete(const SavedGame& game) { Files::Delete(PathOf(game.name)); }
