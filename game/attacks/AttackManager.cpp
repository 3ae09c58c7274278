#include "game/attacks/AttackManager.h"

#include "engine/text/Numbers.h"
#include "game/attacks/AttackBaseDamageModifier.h"
#include "game/attacks/HealAction.h"
#include "game/attacks/KobbinBattleAnimationController.h"
#include "game/attacks/ProjectileAttackKinds.h"
#include "game/enemies/EnemyManager.h"
#include "game/foundation/ListExtensions.h"
#include "game/pegboard/PegManager.h"
#include "game/profile/RunStats.h"
#include "game/relics/RelicManager.h"
#include "game/run/StaticGameData.h"

REGISTER(AttackManager);

void AttackManager::Initialize(Ref<::Attack> attack, Ref<EnemyManager> enemyManager,
                               std::shared_ptr<PegManager> pegManager) {
    if (!attack) Log::Error("AttackManager::Initialize(): Attack was null");
    _attack = attack;
    _enemyManager = enemyManager;
    _pegManager = std::move(pegManager);
    isHeal = bool(As<HealAction>(attack));
}

int64_t AttackManager::GetCurrentDamage(const AttackData& shot, bool displayNegative) const {
    return _attack ? _attack->GetDamage(shot, displayNegative) : 0;
}

TargetingType AttackManager::GetCurrentAttackTargetingType() const {
    return _attack ? _attack->targetingType : TargetingType::SINGLE;
}

int AttackManager::EchoBonus(float share, int64_t previousDamage) { return FloorToInt(share * float(previousDamage)); }

void AttackManager::Attack(AttackData shot) {
    _isAttacking = true;
    _attackAnimationFinished = false;
    _elapsedTime = 0;
    _currentAttackData = shot;
    if (!_attack) return AttackAnimationEnded();

    int64_t& bonus = _currentAttackData.DmgBonus;
    if (auto flat = _attack->Get<AttackFlatDamageModifier>(); flat && flat->addOnlyForAttack)
        bonus += flat->GetFlatDamageMod();
    if (auto echo = As<EchoAttack>(_attack)) bonus += echo->Bonus();
    if (RelicActive(RelicEffect::ALL_ATTACKS_ECHO))
        bonus += EchoBonus(RelicManager::ECHO_CHAMBER_PERCENT, PreviousAttackDamage);

    Unlisten(KobbinBattleAnimationController::OnFirePoint, &AttackManager::Fire);
    Listen(KobbinBattleAnimationController::OnFirePoint, &AttackManager::Fire);
    bool thrown = bool(OnAttackPerformed);
    OnKobbinAttackAnimationRequested(_attack->KobbinAttackAnimationTrigger);
    OnAttackPerformed(_attack->KobbinAttackAnimationTrigger);
    if (!thrown) Fire(); // nobody is there to throw it
}

void AttackManager::Fire() {
    Unlisten(KobbinBattleAnimationController::OnFirePoint, &AttackManager::Fire);
    if (!_attack) return AttackAnimationEnded();
    auto attack = _attack;
    auto& stats = StaticGameData.CurrentRunStats;
    if (stats) {
        (_currentAttackData.CriticalHitCount > 0 ? stats->critShotsTaken : stats->shotsTaken)++;
        stats->AddShotForAttack(attack);
    }
    if (RelicActive(RelicEffect::ADD_OR_REMOVE_CRIT)) attack->UpdateBoardDetails();
    attack->Fire(this, _currentAttackData);
    PreviousAttackDamage = attack->GetDamage(_currentAttackData);
    if (stats) stats->AddDamageForOrb(float(PreviousAttackDamage), attack);
    OnFireComplete();
    NumPegsHitThisBattle += _currentAttackData.NumPegsHit;
}

// The end

void AttackManager::WaitForEnemyDamageAnimationToEnd(Ref<Enemy> enemy) {
    auto& waiting = _enemiesWaitingForAnimationList;
    if (!Contains(waiting, enemy)) Listen(enemy->OnDamagedAnimationEnd, &AttackManager::OnEnemyDamageAnimationEnded);
    waiting.push_back(enemy);
}

void AttackManager::OnEnemyDamageAnimationEnded(Ref<Enemy> enemy) {
    auto& waiting = _enemiesWaitingForAnimationList;
    if (auto one = std::find(waiting.begin(), waiting.end(), enemy); one != waiting.end()) waiting.erase(one);
    if (!Contains(waiting, enemy)) Unlisten(enemy->OnDamagedAnimationEnd, &AttackManager::OnEnemyDamageAnimationEnded);
    EndIfDone();
}

void AttackManager::AttackAnimationEnded() {
    _attackAnimationFinished = true;
    EndIfDone();
}

void AttackManager::WaitAndEndAnim() { StartRoutine(EndAnimLater()); }

Routine AttackManager::EndAnimLater() {
    co_await Seconds(1);
    AttackAnimationEnded();
}

void AttackManager::EndIfDone() {
    auto& waiting = _enemiesWaitingForAnimationList;
    // Those who are gone have nothing more to show.
    std::erase_if(waiting, [](const Ref<Enemy>& enemy) { return !enemy || !enemy->object->ActiveInHierarchy(); });
    if (!_isAttacking || !_attackAnimationFinished || !waiting.empty()) return;
    _isAttacking = false;
    OnAttackEnded();
}

void AttackManager::Frame() {
    if (!_isAttacking) return;
    EndIfDone();
    _elapsedTime += Time::Delta();
    if (!_isAttacking || _elapsedTime <= PANIC_KILL_SWITCH) return;
    Log::Warning("KILLING STUCK ATTACK. Stuck for " + NumberText(_elapsedTime) + " seconds!");
    for (auto& enemy : std::exchange(_enemiesWaitingForAnimationList, {}))
        if (enemy) Unlisten(enemy->OnDamagedAnimationEnd, &AttackManager::OnEnemyDamageAnimationEnded);
    _isAttacking = false;
}

void AttackManager::Disabled() { Unlisten(KobbinBattleAnimationController::OnFirePoint, &AttackManager::Fire); }
