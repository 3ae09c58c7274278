#include "game/ui/common/StatsController.h"

#include "engine/interface/Label.h"
#include "game/enemies/Enemy.h"

REGISTER(StatsController, UpdateEnemiesKilledText);

void StatsController::Enabled() { Listen(Enemy::OnEnemyDestroyed, &StatsController::EnemyDestroyed); }

void StatsController::Started() { World::KeepAcrossScenes(*object); }

void UpdateEnemiesKilledText::Enabled() {
    auto stats = World::FindByTag("Stats");
    if (stats)
        Get<Label>()->text = "Enemies Killed: " + std::to_string(stats->Get<StatsController>()->NumEnemiesKilled);
}
