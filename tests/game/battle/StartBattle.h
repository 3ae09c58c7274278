#pragma once

#include "engine/storage/Preferences.h"
#include "game/deck/DeckManager.h"
#include "game/foundation/FloatVariable.h"
#include "game/foundation/KobbinSceneLoader.h"
#include "game/foundation/MapDataBattle.h"
#include "game/foundation/RunStats.h"
#include "game/foundation/StaticGameData.h"
#include "game/relics/RelicManager.h"
#include "game/relics/RiredavurManager.h"

// Leads a player who knows how to play into a battle with these orbs, without a map around it.
inline void StartBattle(const Ref<MapDataBattle>& battle, const std::vector<Ref<Object>>& orbs) {
    for (const char* lesson : {"FirstShotTutorialShown", "NavigationTutorialShown"}) Preferences::SetInt(lesson, 1);
    StaticGameData::CurrentRunStats = std::make_shared<RunStats>();
    Content::Only<RiredavurManager>()->SetRunRiredavurLevelAndClass(0, Class::Kobbin);
    Relics()->PopulateRelicPools(Class::Kobbin);
    Relics()->Reset();
    for (auto& value : {FloatVariable::MaxHealth(), FloatVariable::Health()}) value->Reset();
    auto deck = Content::Only<DeckManager>();
    deck->SetupClassOrbPools(Class::Kobbin);
    deck->InstantiateDeck(orbs);
    battle->Setbackground(Content::Template("ForestBackground"));
    battle->SetpegboardFrame(Content::Template("PegboardFrame"));
    StaticGameData::dataToLoad = battle;
    KobbinSceneLoader::Instance()->LoadScene(KobbinSceneLoader::Scene::BATTLE);
}
