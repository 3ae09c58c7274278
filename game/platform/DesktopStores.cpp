#include "game/platform/DesktopStores.h"

REGISTER(GogStatsManager, SteamStatsManager);

namespace {

void Warn() { Log::Warning("Steamworks Achievement interface called even though Steamworks is disabled!"); }

}

void GogStatsManager::SetupAchievementData() { Warn(); }
void GogStatsManager::UnlockAchievement(Achievement&) { Warn(); }
void SteamStatsManager::SetupAchievementData() { Warn(); }
void SteamStatsManager::UnlockAchievement(Achievement&) { Warn(); }
