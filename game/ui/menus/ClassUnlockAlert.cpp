#include "game/ui/menus/ClassUnlockAlert.h"

#include "game/profile/PersistentPlayerData.h"
#include "game/relics/Class.h"

REGISTER(ClassUnlockAlert);

void ClassUnlockAlert::SetClass() {
    if (silhouettes.empty()) return Log::Error("Missing Silhouettes in ClassUnlockAlert. Bailing.");
    auto& queue = PersistentPlayerData::Instance().QueuedClassUnlocks;
    if (queue.empty()) return;
    auto unlocked = queue.front();
    if (size_t(unlocked) >= silhouettes.size() || !silhouettes[size_t(unlocked)])
        return Log::Error("Missing Silhouette for " + std::string(NameOf(unlocked)) + ". Bailing.");
    for (auto& silhouette : silhouettes)
        if (silhouette) silhouette->SetActive(silhouette == silhouettes[size_t(unlocked)]);
}
