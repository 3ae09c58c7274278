#include "game/platform/GooglePlayAchievementUnlocker.h"

REGISTER(GooglePlayAchievementUnlocker);

using AchievementId = AchievementData::AchievementId;

OrderedMap<AchievementId, std::string> GooglePlayAchievementUnlocker::androidAchievementMap = [] {
    OrderedMap<AchievementId, std::string> names;
    for (int id = 0; id <= int(AchievementId::APPLY_YOLK_TO_ORBSERVER); id++)
        names[AchievementId(id)] = NameOf(AchievementId(id));
    return names;
}();

void GooglePlayAchievementUnlocker::Started() {
    if (!_initialized && !_requestingAuth) SignIn();
}

void GooglePlayAchievementUnlocker::SetupAchievementData() {
    if (_initialized || _requestingAuth)
        RequestAchievements();
    else
        SignIn();
}

void GooglePlayAchievementUnlocker::SignIn() {
    Log::Info("Authenticating with Google Play");
    GamesService::Current().SignIn([self = Ref(this)](GamesService::Status status) {
        if (self) self->ProcessAuthentication(status);
    });
}

void GooglePlayAchievementUnlocker::ProcessAuthentication(GamesService::Status status) {
    World::KeepAcrossScenes(*object);
    _requestingAuth = true;
    if (status == GamesService::Status::Success) {
        auto& user = GamesService::Current().LocalUser();
        Log::Info("Authenticated successfully " + user.name + ", " + user.id);
        RequestAchievements();
    } else {
        Log::Info("Authentication failed");
    }
    _initialized = true;
    _requestingAuth = false;
}

void GooglePlayAchievementUnlocker::RequestAchievements() {
    GamesService::Current().LoadAchievements(UpdateAchievements);
}

void GooglePlayAchievementUnlocker::UpdateAchievements(const std::vector<GamesService::AchievementState>& states) {
    for (auto& [id, achievement] : AchievementData::Achievements) {
        const std::string* name = androidAchievementMap.Find(id);
        if (!name) continue;
        auto state = std::ranges::find(states, *name, &GamesService::AchievementState::id);
        if (state != states.end() && state->completed) achievement->Unlocked = true;
    }
}

void GooglePlayAchievementUnlocker::UnlockAchievement(Achievement& achievement) {
    achievement.Unlocked = true;
    auto& service = GamesService::Current();
    if (!service.LocalUser().authenticated) return Log::Info("Unable to authenticate, saving progress locally...");
    const std::string* identifier = androidAchievementMap.Find(achievement.Id);
    if (!identifier) return;
    service.ReportProgress(*identifier, 100, [name = std::string(NameOf(achievement.Id))](bool accepted) {
        if (accepted)
            Log::Info("Updated achievement " + name + " with success");
        else
            Log::Error("Unable to update achievement " + name);
    });
}
