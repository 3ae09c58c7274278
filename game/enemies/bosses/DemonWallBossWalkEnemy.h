#pragma once

#include "game/enemies/WalkEnemy.h"

class Emoter;
class SpriteMask;

// Comes closer and eats the enemies in its way. In front of the player it opens its mouth once more.
class DemonWallBossWalkEnemy : public WalkEnemy {
    FIELDS(DemonWallBossWalkEnemy, WalkEnemy, _enemyEatDistance, _enemyCanvasFadeTime, _emoteDisplayDelay,
           _enemyEmoteTime, _timeFromEmoteStartToFlip, _kobbinStartWalkDelay, _kobbinWalkIntoMouthTime)

public:
    static constexpr float BiteDamage = 2000;
    bool Move(Vec3 position, int slotIndex) override;
    Routine MeleeAttack() override;
    void Created() override;
    void Enabled() override;

private:
    void ShowHunger();
    Ref<FodderEnemy> NearestFodder() const; // in reach of its mouth
    Routine WaitAndDisplayEmote(Ref<Emoter> emoter);
    Routine WaitAndFlipEnemy(Ref<FodderEnemy> fodder);
    Routine EatFodderEnemy(Ref<FodderEnemy> fodder);
    Routine KobbinStartRunning(Ref<Animator> player);

    float _enemyEatDistance = 2;
    float _enemyCanvasFadeTime = 0.5f, _emoteDisplayDelay = 0.3f, _enemyEmoteTime = 1.2f;
    float _timeFromEmoteStartToFlip = 0.65f, _kobbinStartWalkDelay = 0.25f, _kobbinWalkIntoMouthTime = 0.85f;
    Ref<SpriteMask> _spriteMask; // its mouth
};
