#include "game/map/MapDataScenario.h"

#include "game/attacks/Attack.h"
#include "game/deck/DeckManager.h"
#include "game/map/MapController.h"
#include "game/map/MapNode.h"
#include "game/map/ScenarioBossFightData.h"
#include "game/pegboard/PegLayout.h"
#include "game/relics/RelicManager.h"
#include "game/run/CurrencyManager.h"

REGISTER(MapDataScenario);

static bool Holds(ScenarioPreReq wanted, const MapController& map, const Ref<MapNode>& node, float currentHealth,
                  float maxHealth) {
    auto deck = Deck();
    auto relics = Relics();
    int gold = CurrencyManager::Instance()->GoldAmount();
    switch (wanted) {
        using enum ScenarioPreReq;
    case None:
        return true;
    case OneUpgradableOrb:
        return deck->GetUpgradeableOrbs().size() >= 1;
    case TwoUpgradableOrbs:
        return deck->GetUpgradeableOrbs().size() >= 2;
    case TwoUpgradableAndRemovableOrbs:
        return deck->GetUpgradeableAndRemovableOrbs().size() >= 2;
    case OneOrMoreRemovableOrbs:
        return deck->GetRemovableOrbs().size() >= 1;
    case ThreeOrMoreRemovableOrbs:
        return deck->GetRemovableOrbs().size() >= 3;
    case OneOrMoreOrbs:
        return DeckManager::DeckSize() >= 1;
    case TwoOrMoreOrbs:
        return DeckManager::DeckSize() >= 2;
    case ThreeOrMoreOrbs:
        return DeckManager::DeckSize() >= 3;
    case FiveOrMoreOrbs:
        return DeckManager::DeckSize() >= 5;
    case OneOrMoreUpgradeableStones:
        return deck->GetNumberOfUpgradeableStonesInDeck() >= 1;
    case TwoOrMoreStones:
        return deck->GetNumberOfStonesInDeck() >= 2;
    case FourOrMoreStones:
        return deck->GetNumberOfStonesInDeck() >= 4;
    case OneOrMoreOrbelisk:
        return std::ranges::any_of(DeckManager::completeDeck,
                                   [](const Ref<Object>& orb) { return orb->Get<Attack>()->IsOrbelisk(); });
    case OneOrMoreLevelOneOrbs:
        return deck->GetOrbsForParticularLevel(1).size() >= 1;
    case OneOrMoreRemovableLevelOneOrbs:
        return deck->GetRemovableOrbsForParticularLevel(1).size() >= 1;
    case OneOrMoreLevelTwoOrbs:
        return deck->GetOrbsForParticularLevel(2).size() >= 1;
    case OneOrMoreLevelThreeOrbs:
        return deck->GetOrbsForParticularLevel(3).size() >= 1;
    case TenPlusDamage:
        return maxHealth - currentHealth >= 10;
    case LessThan35PercentHP:
        return currentHealth / maxHealth <= 0.35f;
    case PreviousBossFightsAvailable: {
        auto bosses = map.Get<ScenarioBossFightData>();
        return bosses && !bosses->availableBossFights.empty();
    }
    case SecretTunnelAvailable:
        return node && node->secretTunnelConnection;
    case NoRelicPokerChip:
        return !RelicActive(RelicEffect::SLOT_MULTIPLIERS);
    case NoRelicInfernalIngot:
        return !RelicActive(RelicEffect::LIFESTEAL_PEG_HITS);
    case NoRelicCake:
        return !RelicActive(RelicEffect::MAX_HEALTH_LARGE);
    case NoRelicSmelter:
        return !RelicActive(RelicEffect::UPGRADE_ADDED_ORBS);
    case NoRelicIOU:
        return !RelicActive(RelicEffect::GAMBLIN_IOU);
    case RelicIOUHasValue:
        return relics->GetRemainingCountdownForRelic(RelicEffect::GAMBLIN_IOU) > 0;
    case OneOrMoreGold:
    case MoreThan1Gold: // means the same
        return gold > 0;
    case MoreThan15Gold:
        return gold >= 15;
    case MoreThan30Gold:
        return gold >= 30;
    case LessThan300Gold:
        return gold < 300;
    }
    return true;
}

bool MapDataScenario::ValidatePreReqs(const MapController& map, const Ref<MapNode>& node, float currentHealth,
                                      float maxHealth) const {
    return std::ranges::all_of(
        scenarioPreReqs, [&](ScenarioPreReq wanted) { return Holds(wanted, map, node, currentHealth, maxHealth); });
}
