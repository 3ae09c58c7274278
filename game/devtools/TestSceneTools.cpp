#include "game/devtools/TestSceneTools.h"

#include "engine/interface/Label.h"
#include "engine/view/SpriteRenderer.h"
#include "game/battle/BattleController.h"
#include "game/deck/DeckManager.h"
#include "game/input/Selecting.h"
#include "game/pegboard/Peg.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/run/StaticGameData.h"

REGISTER(DebugPopulateOrbs, DebugPopulateRelics, DebugOrbStats, DebugOrbStatsList, CountPegsHit,
         DebugCheckSelectedObject, DebugHideSprite, DebugMenu, DebugSimulatePhysics);

void DebugPopulateOrbs::Created() { deckManager->pools.SetupClassOrbPools(playerClass); }

void DebugPopulateRelics::Created() {
    if (std::exchange(hasPopulated, true)) return;
    rm->Reset();
    PopulateRelicPoolsWithDefaultRarity(globalRelics->relics(), *rm);
    rm->SetupInternalRelicPools();
}

void DebugPopulateRelics::PopulateRelicPoolsWithDefaultRarity(const std::vector<Ref<Relic>>& relics,
                                                              RelicManager& manager) {
    for (auto& relic : relics) switch (relic->globalRarity) {
        case RelicRarity::NONE:
            manager.RareScenarioRelicPool.push_back(relic);
            break;
        case RelicRarity::COMMON:
            manager.CommonRelicPool.push_back(relic);
            break;
        case RelicRarity::RARE:
            manager.RareRelicPool.push_back(relic);
            break;
        case RelicRarity::BOSS:
            manager.BossRelicPool.push_back(relic);
            break;
        case RelicRarity::UNAVAILABLE:
            manager.UnavailableRelicPool.push_back(relic);
            break;
        }
}

void DebugOrbStats::Init(const RunStats::OrbPlayData& orb) {
    orbId->text = orb.name;
    fired->text = std::to_string(orb.timesFired);
    discarded->text = std::to_string(orb.timesDiscarded);
    removed->text = std::to_string(orb.timesRemoved);
    inDeck->text = std::to_string(orb.amountInDeck);
    auto& [first, second, third] = orb.levelInstances;
    levels->text = std::to_string(first) + "/" + std::to_string(second) + "/" + std::to_string(third);
}

void DebugOrbStatsList::Enabled() {
    for (Object* old : std::vector(rows->Children())) old->Destroy();
    if (auto& run = StaticGameData.CurrentRunStats)
        for (auto& [name, orb] : run->orbStats) row->object->Copy(rows)->Get<DebugOrbStats>()->Init(*orb);
}

void CountPegsHit::Created() {
    Listen(Peg::OnPegActivated, [this](Peg::PegType, Ref<Peg>) { count++; });
    Listen(BattleController::OnBombThrown,
           [this] { Log::Info("Pegs destroyed " + std::to_string(std::exchange(count, 0))); });
}

void DebugCheckSelectedObject::Frame() {
    auto selected = CurrentSelection();
    Log::Info(selected ? selected->name : "Nothing is selected");
}

void DebugHideSprite::Started() { Get<SpriteRenderer>()->SetEnabled(false); }

void DebugSimulatePhysics::Enabled() {
    _physicsScene2D = PhysicsWorld::Active();
    _physicsScene2D.Claim(this); // or it would run at twice its speed
}

void DebugSimulatePhysics::Physics() {
    if (_physicsScene2D.Valid()) _physicsScene2D.Advance();
}
