#include "game/rooms/NonBattleDeathHandler.h"

#include "game/battle/PlayerHealthController.h"
#include "game/orb/PachinkoBall.h"
#include "game/profile/RunStats.h"
#include "game/run/FloatVariable.h"
#include "game/run/StaticGameData.h"
#include "game/save/SaveManager.h"
#include "game/ui/common/SceneCurtain.h"

REGISTER(NonBattleDeathHandler);

void NonBattleDeathHandler::Enabled() {
    PlayerDied = false;
    Listen(FloatVariable::Health()->onValueChanged, &NonBattleDeathHandler::HealthChanged);
}

void NonBattleDeathHandler::HealthChanged(float health, float) {
    if (health > 0 || PlayerDied) return;
    PlayerDied = true;
    auto player = World::FindByTag("Player");
    if (auto animator = player ? player->GetInChildren<Animator>() : nullptr) animator->SetBool(Dead, true);
    for (auto& orb : World::FindAll<PachinkoBall>()) orb->object->Destroy();
    SceneCurtain::Remove(); // the player may have been on the way out
    if (auto& run = StaticGameData.CurrentRunStats) run->finalHp = 0;
    PlayerHealthController::OnHealthDepleted(); // the map notes where the run ended
    SaveManager::RequestDelete();
    NonBattleDeath();
    gameOverObject->SetActive(true);
}
