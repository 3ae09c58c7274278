#include "game/orb/AddBlackHoleAfterAttacking.h"

#include "game/pegboard/BoardObstacles.h"

REGISTER(AddBlackHoleAfterAttacking);

namespace {

constexpr std::array<Vec2, 5> Places{{{-8, -7}, {8, -7}, {-8, 4.08f}, {8, 4.08f}, {-0.02f, -0.28f}}};

}

void AddBlackHoleAfterAttacking::HandleAttackFinished(Ref<PlayerStatusEffectController>) {
    if (_blackHolesCounter < int(Places.size())) CreateBlackhole();
}

void AddBlackHoleAfterAttacking::CreateBlackhole() {
    PegboardBlackHole::Place(blackHolePrefab, Places[_blackHolesCounter++], 4, 4);
}
