#include "tests/player/Trials.h"

#include "game/enemies/Enemy.h"
#include "game/enemies/SpawnData.h"
#include "game/pegboard/PegLayout.h"

Ref<MapDataBattle> MakeTrialBattle(const char* board) {
    for (const char* name : {"slime_small", "bat"}) {
        auto enemy = Content::Template(name)->Get<Enemy>();
        enemy->StartingHealth = 10'000'000;
        enemy->DamagePerMeleeAttack = enemy->DamagePerRangedAttack = 4;
    }
    Ref<MapDataBattle> battle = new MapDataBattle;
    battle->name = board;
    battle->pegLayout = Content::Get<PegLayout>(board);
    using Row = WaveGroup::WaveType;
    auto slime = Content::Get<SpawnData>("slime_small"), bat = Content::Get<SpawnData>("bat");
    battle->starterSpawns = {
        {Row::GROUND, slime, 3}, {Row::GROUND, slime, 4}, {Row::GROUND, slime, 5}, {Row::FLYING, bat, 4}};
    return battle;
}
