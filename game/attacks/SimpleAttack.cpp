#include "game/attacks/SimpleAttack.h"

#include "game/attacks/AttackManager.h"
#include "game/audio/AttackSfx.h"
#include "game/enemies/EnemyManager.h"

REGISTER(SimpleAttack, SimpleShotAll);

// The effect

void SimpleShotAll::Initialize(Ref<SoundSource> audioSource) {
    _audioSource = audioSource;
    if (!AttackSfx || !_audioSource) return;
    _audioSource->PlayOneShot(AttackSfx->SlowAttackClip ? AttackSfx->SlowAttackClip : AttackSfx->FastAttackClip);
}

void SimpleShotAll::HitPointReached() {
    if (std::exchange(_hitPointReached, true)) return;
    OnHitPointReached();
    if (AttackSfx && _audioSource) _audioSource->PlayOneShot(AttackSfx->OnHitClip);
}

void SimpleShotAll::AttackAnimationEnded() {
    if (std::exchange(_attackAnimationEnded, true)) return;
    OnAttackAnimationEnded();
    Ref<Object> whole = object->Parent() ? object->Parent() : object;
    whole->Destroy();
}

void SimpleShotAll::Frame() {
    _timer += Time::Delta();
    if (_timer < _defaultTimer) return;
    HitPointReached();
    AttackAnimationEnded();
}

// The attack

static constexpr const char* OrdinaryWave = "AllEnemiesWave";

void SimpleAttack::Fire(Ref<AttackManager>, const AttackData& shot) {
    _critCount = shot.CriticalHitCount;
    _hitDamage = GetDamage(shot);
    if (!shotPrefab) shotPrefab = Content::Template(OrdinaryWave);
    // Through the lowest of them: the last boss comes down into the board.
    Vec3 place = shotPrefab->Position();
    for (const auto& enemy : _attackManager->enemyManager()->Enemies)
        if (enemy) place.y = std::min(place.y, enemy->GetCenterPosition().y);
    _shotAll = shotPrefab->CopyAt(place)->GetInChildren<SimpleShotAll>(true);
    _shotAll->Initialize(_attackManager->SfxAudioSource());
    Listen(_shotAll->OnHitPointReached, &SimpleAttack::DealDamageAll);
    Listen(_shotAll->OnAttackAnimationEnded, &SimpleAttack::HandleAttackAnimationEnded);
}

void SimpleAttack::DealDamageAll() {
    const auto& enemies = _attackManager->enemyManager()->Enemies;
    for (size_t i = 0; i < enemies.size(); i++) { // more may come and go meanwhile
        auto enemy = enemies[i];
        if (!enemy) continue;
        enemy->DamageWithTypeMods(_hitDamage, 1, _critCount, Enemy::EnemyDamageSource::AOE, false);
        HitEnemy(enemy, _critCount);
    }
}

void SimpleAttack::HandleAttackAnimationEnded() { _attackManager->AttackAnimationEnded(); }
