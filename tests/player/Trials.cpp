#include "tests/player/Trials.h"

#include "game/enemies/SpawnData.h"
#include "game/pegboard/PegLayout.h"

Ref<MapDataBattle> MakeBattle(const char* board) {
    Ref<MapDataBattle> battle = new MapDataBattle;
    battle->name = board;
    battle->pegLayout = Content::Get<PegLayout>(board);
    using Row = WaveGroup::WaveType;
    auto slime = Content::Get<SpawnData>("slime_small"), bat = Content::Get<SpawnData>("bat");
    battle->starterSpawns = {
        {Row::GROUND, slime, 3}, {Row::GROUND, slime, 4}, {Row::GROUND, slime, 5}, {Row::FLYING, bat, 4}};
    return battle;
}
