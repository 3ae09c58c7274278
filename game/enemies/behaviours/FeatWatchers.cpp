#include "game/enemies/behaviours/FeatWatchers.h"

#include "game/attacks/AttackManager.h"
#include "game/battle/BattleController.h"
#include "game/battle/PlayerHealthController.h"
#include "game/pegboard/PegManager.h"
#include "game/platform/AchievementManager.h"

REGISTER(UnlockAchievementForSapperExplosion, UnlockAchievementsWhenDullPegsGetConverted,
         UnlockCoinCollectingAchievement, UnlockRuinsBossOneShotAchievement);

using Id = AchievementData::AchievementId;

static void Unlock(Id id) { AchievementManager::Instance()->UnlockAchievement(id); }

void UnlockAchievementForSapperExplosion::Enabled() {
    _runningTotal = 0;
    Listen(Enemy::OnEnemyDamaged, &UnlockAchievementForSapperExplosion::OnEnemyDamaged);
}

void UnlockAchievementForSapperExplosion::OnEnemyDamaged(Ref<Enemy> enemy, int64_t damage,
                                                         Enemy::EnemyDamageSource damageSource) {
    if (enemy != Get<Enemy>()) return;
    if (damageSource == Enemy::EnemyDamageSource::OtherEnemies) _runningTotal += float(damage);
    if (_runningTotal > DamageThreshold) Unlock(Id::DEAL_1000_DAMAGE_TO_SAPPER_WITH_SAPPERS);
}

Routine UnlockAchievementsWhenDullPegsGetConverted::FindDullPegs() {
    for (int frame = 0; frame < 2; frame++) co_await EndOfFrame();
    for (const auto& peg : World::Find<BattleController>()->pegManager()->allPegs())
        if (peg && peg->pegType == Peg::PegType::DULL) dullPegs.push_back(peg);
    _totalCount = int(dullPegs.size());
    _shouldCheckAchievement =
        _totalCount > 0 && !AchievementData::IsUnlocked(Id::CONVERT_OR_DESTROY_DULL_PEGS_VS_DEMON_WALL);
    if (!_shouldCheckAchievement) Destroy();
}

void UnlockAchievementsWhenDullPegsGetConverted::Frame() {
    if (!_shouldCheckAchievement) return;
    std::erase_if(dullPegs, [](const Ref<Peg>& peg) { return !peg || peg->pegType != Peg::PegType::DULL; });
    if (_totalCount - int(dullPegs.size()) < DULL_PEGS_TO_CLEAR) return;
    Unlock(Id::CONVERT_OR_DESTROY_DULL_PEGS_VS_DEMON_WALL);
    _shouldCheckAchievement = false;
}

void UnlockCoinCollectingAchievement::Enabled() {
    if (!AchievementData::IsUnlocked(Id::COLLECT_ALL_DRAGON_COINS))
        Listen(Enemy::OnEnemyDestroyed, &UnlockCoinCollectingAchievement::CheckForCoins);
}

void UnlockCoinCollectingAchievement::CheckForCoins(Ref<Enemy> enemy) {
    if (enemy != Get<Enemy>()) return;
    bool anyLeft =
        std::ranges::any_of(World::Find<BattleController>()->pegManager()->allPegs(), [](const Ref<Peg>& peg) {
            return peg && peg->pegType == Peg::PegType::REGULAR && !peg->IsDisabled() && peg->NumCoins() > 0;
        });
    if (!anyLeft) Unlock(Id::COLLECT_ALL_DRAGON_COINS);
}

void UnlockRuinsBossOneShotAchievement::Enabled() {
    Listen(Enemy::OnEnemyDestroyed, &UnlockRuinsBossOneShotAchievement::CountEnemies);
    Listen(AttackManager::OnAttackEnded, &UnlockRuinsBossOneShotAchievement::ResetCount);
}

void UnlockRuinsBossOneShotAchievement::CountEnemies(Ref<Enemy>) {
    enemiesDeadInOneTurn++;
    totalEnemiesDead++;
    if (enemiesDeadInOneTurn >= Ruins) Unlock(Id::KILL_ALL_RUINS_IN_ONE_ATTACK);
    if (totalEnemiesDead >= Ruins && PlayerHealthController::CurrentHealth() <= 0)
        Unlock(Id::DIE_WHILE_KILLING_MINES_BOSS);
}
