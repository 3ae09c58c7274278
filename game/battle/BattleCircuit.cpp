#include "game/battle/BattleCircuit.h"

#include "game/battle/PlayerHealthController.h"
#include "game/deck/DeckManager.h"
#include "game/foundation/FloatVariable.h"
#include "game/foundation/KobbinSceneLoader.h"
#include "game/foundation/MapDataBattle.h"
#include "game/foundation/RunStats.h"
#include "game/foundation/StaticGameData.h"
#include "game/relics/RelicManager.h"
#include "game/relics/RiredavurManager.h"

REGISTER(BattleCircuit);

void BattleCircuit::Enabled() {
    if (beginWhenEnabled || goOnWhenEnabled) StartRoutine(Lead());
}

Routine BattleCircuit::Lead() {
    co_await Seconds(wait);
    if (beginWhenEnabled)
        Begin();
    else
        GoOn();
}

void BattleCircuit::Begin() {
    StaticGameData::CurrentRunStats = std::make_shared<RunStats>();
    Content::Only<RiredavurManager>()->SetRunRiredavurLevelAndClass(0, Class::Kobbin);
    auto relics = Content::Only<RelicManager>();
    relics->PopulateRelicPools(Class::Kobbin);
    relics->Reset();
    relics->SetupInternalRelicPools();
    for (auto& variable : {FloatVariable::MaxHealth(), FloatVariable::Health(), FloatVariable::MaxHealthReduction()})
        variable->Reset();
    auto orbs = Content::Only<DeckManager>();
    orbs->SetupClassOrbPools(Class::Kobbin);
    orbs->InstantiateDeck(deck->Balls);
    Load(0);
}

void BattleCircuit::GoOn() { Load(_fought + 1); }

void BattleCircuit::Load(size_t number) {
    _fought = number;
    auto battle = battles[number % battles.size()];
    battle->Setbackground(background);
    battle->SetpegboardFrame(frame);
    StaticGameData::dataToLoad = battle;
    StaticGameData::seededNodeData = nullptr;
    KobbinSceneLoader::Instance()->LoadScene(KobbinSceneLoader::Scene::BATTLE);
}
