#pragma once

#include "game/attacks/Attack.h"
#include "game/enemies/EnemyManager.h"

class SpellBehavior;

// Drops a spell on the chosen enemy.
class TargetedAttack : public Attack {
    FIELDS(TargetedAttack, Attack, _thunderPrefab, _criticalThunderPrefab, verticalAttack, targetColumn,
           targetColumnOnCrit, offset)

public:
    bool verticalAttack = false;     // at the enemy's own height
    bool targetColumn = false;       // also the enemies above and below
    bool targetColumnOnCrit = false; // only then
    Vec3 offset;
    bool modifiedToAttackAll = false;
    Ref<Object> SpellPrefab() const { return _thunderPrefab; }
    Ref<Object> CritPrefab() const { return _criticalThunderPrefab; }

    void Fire(Ref<AttackManager> attackManager, const AttackData& shot) override;
    virtual void SpawnSpell(Ref<SpellBehavior> spell, Ref<Enemy> target, int critCount, bool isExtraAttack);
    virtual void HandleSpellHit(Ref<Enemy> target);
    void HandleSpellEnded();
    void DealHitDamageToEnemy(Ref<Enemy> enemy, int critCount);
    bool AttackTargetsVertically() const { return StrikesColumn(_lastAttackCrit ? 1 : 0); }
    void Disabled() override { CheckForPostAttackOperations(); }

protected:
    using AoeType = EnemyManager::AoeType;
    Ref<SpellBehavior> MakeSpell(const Ref<Object>& spellTemplate, const Ref<Enemy>& target) const;
    Routine SpawnSecondSpell(Ref<Object> spellTemplate);
    void Cast(const Ref<SpellBehavior>& spell, Vec3 place);
    void EndSpell(); // the last one ends the attack
    Ref<Enemy> ChooseTarget(const Ref<Enemy>& target, bool isExtraAttack) const;
    Vec3 PlaceFor(const Ref<Enemy>& target, int critCount, Vec3 otherwise) const;
    bool StrikesColumn(int critCount) const { return targetColumn || (targetColumnOnCrit && critCount > 0); }
    static bool CanBeHit(const Ref<Enemy>& enemy);
    static Ref<Object> MarkerOf(const Ref<Enemy>& enemy);

    Ref<Object> _thunderPrefab, _criticalThunderPrefab; // templates
    int64_t _hitDamage = 0;
    Ref<Enemy> _target;
    bool _lastAttackCrit = false;
    int _critCount = 0;
    int _spellsUnderWay = 0;
};

// Also strikes the enemies around its target.
class AoeAttack : public TargetedAttack {
    FIELDS(AoeAttack, TargetedAttack, aoeType, range)

public:
    using TargetedAttack::AoeType;
    AoeType aoeType = AoeType::SIDE;
    int range = 1; // slots

    void SpawnSpell(Ref<SpellBehavior> spell, Ref<Enemy> target, int critCount, bool isExtraAttack) override;
    void HandleSpellHit(Ref<Enemy> target) override;
};

// Grows with all pegs hit in the battle.
class MemorbAttack : public TargetedAttack {
    FIELDS(MemorbAttack, TargetedAttack, pegsThisBattleDamageMod)

public:
    float pegsThisBattleDamageMod = 0.25f;
    int64_t GetDamage(const AttackData& shot, bool displayNegative = false) override;
    void UpdateBattleParameters() override;
    void ClearBattleParameters() override;
};
