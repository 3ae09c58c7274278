#pragma once

#include "game/deck/DeckManager.h"
#include "game/foundation/FloatVariable.h"
#include "game/foundation/KobbinSceneLoader.h"
#include "game/foundation/MapDataBattle.h"
#include "game/foundation/RunStats.h"
#include "game/foundation/StaticGameData.h"
#include "game/relics/RelicManager.h"
#include "game/relics/RiredavurManager.h"

// Leads a fresh goblin into a battle, without a map around it.
inline void StartBattle(Ref<MapDataBattle> battle, const std::vector<Ref<Object>>& deck) {
    StaticGameData::CurrentRunStats = std::make_shared<RunStats>();
    Content::Only<RiredavurManager>()->SetRunRiredavurLevelAndClass(0, Class::Kobbin);
    auto relics = Content::Only<RelicManager>();
    relics->PopulateRelicPools(Class::Kobbin);
    relics->Reset();
    for (auto& value : {FloatVariable::MaxHealth(), FloatVariable::Health()}) value->Reset();
    auto orbs = Content::Only<DeckManager>();
    orbs->SetupClassOrbPools(Class::Kobbin);
    orbs->InstantiateDeck(deck);
    battle->Setbackground(Content::Template("ForestBackground"));
    battle->SetpegboardFrame(Content::Template("PegboardFrame"));
    StaticGameData::dataToLoad = battle;
    KobbinSceneLoader::Instance()->LoadScene(KobbinSceneLoader::Scene::BATTLE);
}
