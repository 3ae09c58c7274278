#include "game/enemies/bosses/Chandelier.h"

#include "engine/view/SpriteRenderer.h"
#include "game/enemies/EnemyManager.h"

REGISTER(ChandelierFallOnEnemyBelowOnDeath, FallingChandelier);

void ChandelierFallOnEnemyBelowOnDeath::DoFall() {
    auto enemy = Get<Enemy>();
    auto line = enemy->enemyManager();
    int slot = line->GetSlotIndexForEnemy(enemy).index;
    auto add = [this](const Ref<Enemy>& below) {
        if (below) _enemiesBelow.push_back(below);
    };
    if (slot >= 0) add(line->GetGroundEnemyAtSlot(slot));
    if (slot >= 1) add(line->GetStationaryEnemyAtSlot(slot - 1)); // these stand between the slots
    if (slot >= 0) add(line->GetStationaryEnemyAtSlot(slot));
    auto falling = fallingChandelierObject->CopyAt(enemy->GetCenterPosition() + Vec3(0, spawnYOffset));
    Ref self(this);
    falling->Get<FallingChandelier>()->SetOnLandAction([self] {
        if (self) self->Land();
    });
}

void ChandelierFallOnEnemyBelowOnDeath::Land() {
    for (const auto& enemy : std::exchange(_enemiesBelow, {}))
        if (enemy) enemy->Damage({.damage = flatDamage});
    Get<Enemy>()->AnimationHasFinished();
}

Routine FallingChandelier::Fall() {
    Tween::MoveY(object, fallToYPos, fallTime).SetEase(Ease::InQuad);
    co_await Seconds{fallTime};
    if (explosion) explosion->SetActive(true);
    if (_onLandAction) _onLandAction();
    co_await Seconds{landTime};
    if (auto picture = object->GetInChildren<SpriteRenderer>()) Tween::Fade(picture, 0, fadeTime);
    co_await Seconds{fadeTime};
    object->Destroy();
}
