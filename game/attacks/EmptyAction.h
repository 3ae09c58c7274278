#pragma once

#include "game/attacks/Attack.h"

class EmptyAction : public Attack {
    FIELDS(EmptyAction, Attack)

public:
    void Fire(Ref<AttackManager> attackManager, const AttackData& shot) override;
    int GetModifiedDamagePerPeg(int, bool) override { return 0; }
    int64_t GetDamage(const AttackData&, bool) override { return 0; }
};
