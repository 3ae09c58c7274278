#include "game/enemies/bosses/RuneAbilities.h"

#include "game/enemies/EnemyManager.h"
#include "game/enemies/bosses/RozereRoDiredBoss.h"
#include "game/foundation/ListExtensions.h"
#include "game/orb/PredictionManager.h"
#include "game/pegboard/BoardObstacles.h"

REGISTER(ApplyLifelinkOnSpawn, ApplyMuscircleOnSpawn, ApplyMaxHpDrainOnSpawn, ApplyResistancesOnSpawn,
         RuneAbilityLinkBlackHole);

using Type = StatusEffectType;

static void Give(const Ref<Enemy>& enemy, Type type, int intensity) {
    enemy->ApplyStatusEffect(StatusEffect(type, intensity), StatusEffectSource::ENEMY);
}

void RuneAbility::Enabled() {
    Listen(EnemyManager::OnEnemySpawned, &RuneAbility::OnEnemySpawned);
    _rune.Follow(*this, effectPegString, [this](bool whole) { whole ? EnableEffects() : DisableEffects(); });
}

void RuneAbility::Disabled() {
    _rune.Stop();
    DisableEffects();
}

Routine RuneAbility::EnableAtEndOfFrame() {
    co_await EndOfFrame();
    EnableEffects();
}

std::vector<Ref<Enemy>> RuneAbility::AllEnemies() const {
    auto line = _enemy ? _enemy->enemyManager() : nullptr;
    return line ? line->Enemies : std::vector<Ref<Enemy>>();
}

// Lifelink

void ApplyLifelinkOnSpawn::Enabled() {
    Super::Enabled();
    Listen(RozereRoDiredBoss::OnRozereRoDiredPhaseTransitionStarted, &ApplyLifelinkOnSpawn::EnableEffects);
}

void ApplyLifelinkOnSpawn::Started() {
    Super::Started();
    if (effectPegString.empty()) StartRoutine(EnableAtEndOfFrame());
}

void ApplyLifelinkOnSpawn::EnableEffects() {
    _toggled = true;
    for (const auto& enemy : AllEnemies()) Give(enemy, Type::Lifelink, lifelinkIntensity);
}

void ApplyLifelinkOnSpawn::DisableEffects() {
    _toggled = false;
    for (const auto& enemy : AllEnemies()) {
        enemy->RemoveEffect(Type::Lifelink);
        enemy->DestroyLifelinkRenderer();
    }
}

void ApplyLifelinkOnSpawn::OnEnemySpawned(Ref<Enemy> enemy) {
    if (_toggled && !enemy->HasEffect(Type::Lifelink)) Give(enemy, Type::Lifelink, lifelinkIntensity);
}

// Strength

void ApplyMuscircleOnSpawn::Enabled() {
    Super::Enabled();
    Listen(RozereRoDiredBoss::OnRozereRoDiredPhaseTransitionStarted, &ApplyMuscircleOnSpawn::EnableEffects);
}

void ApplyMuscircleOnSpawn::Started() {
    Super::Started();
    if (effectPegString.empty()) StartRoutine(EnableAtEndOfFrame());
}

void ApplyMuscircleOnSpawn::EnableEffects() {
    _toggled = true;
    for (const auto& enemy : AllEnemies()) Give(enemy, Type::Strength, muscircleIntensity);
}

void ApplyMuscircleOnSpawn::DisableEffects() {
    _toggled = false;
    if (Get<RozereRoDiredBoss>() && _enemy && !std::exchange(_rozereRoDiredMuscircleSaved, true))
        muscircleIntensity = _enemy->GetEffectIntensity(Type::Strength);
    for (const auto& enemy : AllEnemies()) enemy->RemoveEffect(Type::Strength);
}

void ApplyMuscircleOnSpawn::OnEnemySpawned(Ref<Enemy> enemy) {
    if (_toggled && !enemy->HasEffect(Type::Strength)) Give(enemy, Type::Strength, muscircleIntensity);
}

// Attacks on the maximum health

void ApplyMaxHpDrainOnSpawn::Started() {
    Super::Started();
    if (applyOnSpawn) StartRoutine(EnableAtEndOfFrame());
}

void ApplyMaxHpDrainOnSpawn::EnableEffects() {
    for (const auto& enemy : AllEnemies()) OnEnemySpawned(enemy);
}

void ApplyMaxHpDrainOnSpawn::DisableEffects() {
    for (const auto& enemy : AllEnemies()) enemy->SetDamageToMaxHp(false, 0, 0);
}

void ApplyMaxHpDrainOnSpawn::OnEnemySpawned(Ref<Enemy> enemy) {
    auto quarter = [](float damage) { return std::nearbyint(damage / 4); };
    enemy->SetDamageToMaxHp(true, quarter(enemy->DamagePerMeleeAttack), quarter(enemy->DamagePerRangedAttack));
}

// Resistances

void ApplyResistancesOnSpawn::Started() {
    Super::Started();
    StartRoutine(EnableAtEndOfFrame());
}

void ApplyResistancesOnSpawn::EnableEffects() {
    _toggledState = true;
    for (const auto& enemy : AllEnemies()) {
        if (halveDamage) EnableResistance(enemy);
        if (removeIntangiball) ReapplyIntangiball(enemy);
    }
}

void ApplyResistancesOnSpawn::DisableEffects() {
    _toggledState = false;
    for (const auto& enemy : AllEnemies()) {
        if (halveDamage) DisableResistance(enemy);
        if (removeIntangiball) RemoveIntangiball(enemy);
    }
}

void ApplyResistancesOnSpawn::EnableResistance(const Ref<Enemy>& enemy) {
    if (Contains(_enemiesGivenResistance, enemy)) return;
    enemy->bombDamageMod = enemy->projectileAttackDamageMod = enemy->spellAttackDamageMod = 0.5f;
    _enemiesGivenResistance.push_back(enemy);
}

void ApplyResistancesOnSpawn::DisableResistance(const Ref<Enemy>& enemy) {
    if (std::erase(_enemiesGivenResistance, enemy) > 0)
        enemy->bombDamageMod = enemy->projectileAttackDamageMod = enemy->spellAttackDamageMod = 1;
}

void ApplyResistancesOnSpawn::RemoveIntangiball(const Ref<Enemy>& enemy) {
    if (_enemiesWithRemovedIntangiball.Contains(enemy)) return;
    int present = enemy->GetEffectIntensity(Type::Intangiball);
    _enemiesWithRemovedIntangiball[enemy] = present;
    if (multiplyIntangiballInsteadOfRemove)
        Give(enemy, Type::Intangiball, RoundToInt(float(present) * multiplyIntangiballFactor) - present);
    else
        enemy->RemoveEffect(Type::Intangiball);
}

void ApplyResistancesOnSpawn::ReapplyIntangiball(const Ref<Enemy>& enemy) {
    const int* removed = _enemiesWithRemovedIntangiball.Find(enemy);
    if (!removed) {
        if (!enemy->HasEffect(Type::Intangiball)) Give(enemy, Type::Intangiball, initialIntangiballToGive);
        return;
    }
    if (multiplyIntangiballInsteadOfRemove)
        enemy->ReduceEffectIntensity(Type::Intangiball, *removed);
    else
        Give(enemy, Type::Intangiball, *removed);
    _enemiesWithRemovedIntangiball.Remove(enemy);
}

void ApplyResistancesOnSpawn::OnEnemySpawned(Ref<Enemy> enemy) {
    if (!_toggledState) return;
    if (halveDamage) EnableResistance(enemy);
    bool newcomer = !_enemiesWithRemovedIntangiball.Contains(enemy) && !enemy->HasEffect(Type::Intangiball);
    if (removeIntangiball && newcomer) Give(enemy, Type::Intangiball, initialIntangiballToGive);
}

// Gravity

void RuneAbilityLinkBlackHole::Enabled() {
    Listen(Enemy::OnEnemyDestroyed, &RuneAbilityLinkBlackHole::OnEnemyDestroyed);
    _blackHoleInstance = PegboardBlackHole::Place(blackHolePrefab, blackHolePosition, 3, 4);
}

void RuneAbilityLinkBlackHole::OnEnemyDestroyed(Ref<Enemy> enemy) {
    if (enemy != Get<Enemy>() || !_blackHoleInstance) return;
    if (auto prediction = World::Find<PredictionManager>()) prediction->DestroyObjectInSimulation(_blackHoleInstance);
    _blackHoleInstance->Destroy();
}
