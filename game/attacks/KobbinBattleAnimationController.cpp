#include "game/attacks/KobbinBattleAnimationController.h"

#include "game/attacks/AttackManager.h"
#include "game/battle/BattleController.h"
#include "game/battle/PlayerHealthController.h"
#include "game/enemies/Enemy.h"

REGISTER(KobbinBattleAnimationController);

void KobbinBattleAnimationController::Enabled() {
    if (!_animator) _animator = Get<Animator>();
    Listen(AttackManager::OnAttackPerformed, &KobbinBattleAnimationController::DoAttackAnimation);
    Listen(BattleController::OnBombThrown, &KobbinBattleAnimationController::DoLobAnimation);
    Listen(PlayerHealthController::OnPlayerDamaged, &KobbinBattleAnimationController::Recoil);
    Listen(Enemy::OnEnemyDamaged, [this](Ref<Enemy>, int64_t damage, Enemy::EnemyDamageSource) {
        if (damage >= _greatHit) Laugh();
    });
    Listen(BattleController::OnVictoryPlayJingle, [this](int) { Laugh(); });
}

void KobbinBattleAnimationController::DoAttackAnimation(std::string trigger) {
    if (_animator) _animator->SetTrigger(trigger);
    StartRoutine(CheckForAnimationTimeout(true));
}

void KobbinBattleAnimationController::DoLobAnimation() {
    if (_animator) _animator->SetTrigger("lob");
    StartRoutine(CheckForAnimationTimeout(false));
}

void KobbinBattleAnimationController::Recoil(float) {
    if (_animator) _animator->SetTrigger("damaged");
}

void KobbinBattleAnimationController::Laugh() {
    if (_animator) _animator->SetTrigger("laugh");
}

void KobbinBattleAnimationController::AttackPointReached() {
    _animationEndCalled = true;
    OnFirePoint();
}

void KobbinBattleAnimationController::LobPointReached() {
    _animationEndCalled = true;
    OnLobPoint();
}

Routine KobbinBattleAnimationController::CheckForAnimationTimeout(bool attack) {
    co_await Seconds(ANIMATION_TIMEOUT_TIME);
    if (std::exchange(_animationEndCalled, false)) co_return;
    if (attack) Log::Warning("Animation Event for Attack Animation wasn't called, calling it");
    if (attack)
        OnFirePoint();
    else
        OnLobPoint();
}
