#include "game/enemies/EnemyAddOns.h"

#include "game/enemies/Enemy.h"
#include "game/enemies/Projectile.h"

REGISTER(EnemySubcomponent, WinWhenDestroyed, SpawnEnemyOnDeath, TriggerStatusEffectsOnExtraTurn, DamagesEnemyOnTrigger,
         PaintingAttackAnimationTrigger, RandomizeAnimations);

void TriggerStatusEffectsOnExtraTurn::DoExtraTurnBehavior(const Ref<Enemy>& enemy) { enemy->ResolveStatusEffects(); }

int DamagesEnemyOnTrigger::Damage() const {
    auto projectile = Get<Projectile>();
    float base = _damage >= 0 || !projectile ? float(std::max(0, _damage)) : projectile->damage;
    return RoundToInt(base * _damageMod);
}

void PaintingAttackAnimationTrigger::Enabled() {
    Listen(Enemy::OnEnemyAttack, [this](float, bool, const Ref<Enemy>& enemy, auto...) {
        if (enemy && enemy == Get<Enemy>() && enemy->animator()) enemy->animator()->SetTrigger(endAttackTrigger);
    });
}

void RandomizeAnimations::Enabled() {
    if (!animationController.empty())
        object->GetInChildren<Animator>()->SetController(VisualRandom.Pick(animationController));
}
