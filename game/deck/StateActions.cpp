#include "game/deck/StateActions.h"

#include "game/deck/DeckManager.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/run/FloatVariable.h"

REGISTER(ChangeStatAction, AddBallAction, RemoveOrbAction, UpgradeBallAction, OfferOrbAction, AddRelic, ActionExecutor);

void ChangeStatAction::Execute() const { variableToAffect->Add(amount); }

void AddBallAction::Execute() const { Deck()->AddOrbToDeck(ballToAdd); }

void RemoveOrbAction::Execute() const {
    if (!random && orbToRemove)
        Deck()->RemoveSpecifiedOrbFromDeck(orbToRemove);
    else
        Deck()->RemoveRandomOrbFromDeck();
}

void UpgradeBallAction::Execute() const {
    if (BallToUpgrade)
        Deck()->UpgradeSpecificOrb(BallToUpgrade);
    else
        Deck()->UpgradeRandomOrb(-1);
}

void OfferOrbAction::Execute() const {
    Deck()->UpgradeSpecificOrb(orbToUpgrade);
    Deck()->RemoveSpecifiedOrbFromDeck(orbToRemove);
}

void AddRelic::Execute() const { Relics()->AddRelic(relic); }

void ActionExecutor::ExecuteActions(const std::vector<Ref<ModifyStateAction>>& actions) const {
    for (auto& action : actions) Execute(action);
}
