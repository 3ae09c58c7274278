#include "game/ui/rewards/UpgradeConfirmationChallenge.h"

#include "engine/text/Numbers.h"
#include "game/attacks/Attack.h"
#include "game/deck/DeckManager.h"
#include "game/orb/OrbMarkers.h"
#include "game/relics/ChallengeData.h"
#include "game/relics/ChallengeManager.h"
#include "game/ui/common/OrbUIUtils.h"

REGISTER(UpgradeConfirmationChallenge);

// What each kind of orb in the deck would still deal to a peg.
static std::string WeakenedDeck() {
    OrderedMap<std::string, std::string> kinds;
    for (auto& orb : DeckManager::completeDeck) {
        auto attack = orb->Get<Attack>();
        OrbUIUtils::PrepareToShow(attack);
        auto rules = orb->Get<AttackDamageModifiableRules>();
        int own = attack->DamagePerPeg;
        if (!rules || !rules->baseDamageNonMod) attack->DamagePerPeg -= ChallengeManager::NERFED_DAMAGE_NORMAL;
        std::string left = NumberText(attack->GetModifiedDamagePerPeg(0, true));
        attack->DamagePerPeg = own;
        kinds[attack->GetNameWithLevel()] =
            OrbUIUtils::PictureInText(orb) + (left == "0" ? "<color=#e8604f>0</color>" : left);
    }
    std::string all;
    for (auto& [name, shown] : kinds) all += (all.empty() ? "" : "  ") + shown;
    return all;
}

void UpgradeConfirmationChallenge::Populate(ChallengeEffect challenge) {
    auto base = Get<UpgradeConfirmationBase>();
    base->Offer(UpgradeOption::UpgradeType::ADD_CHALLENGE, UpgradeConfirmationBase::LOC_TERM_ACCEPT, 0);
    base->SetAcceptSound(challengeAcceptSfx);
    auto data = ChallengeManager::Instance().GetDataForChallenge(challenge);
    base->itemImage->sprite = data->sprite;
    challengeName->SetKey(data->nameKey());
    bool weakens = challenge == ChallengeEffect::NERFED_DAMAGE;
    if (weakens) base->UpdateLocalizationParameters("DECK_DAMAGE", WeakenedDeck());
    challengeDescription->SetKey(weakens ? "Challenges/weak_orbs_offer" : data->descKey());
    base->ShowKeywordDescriptions(Localization::EnglishText(data->descKey()));
}
