#include "game/ui/rewards/UpgradeConfirmationChallenge.h"

#include "game/relics/ChallengeData.h"
#include "game/relics/ChallengeManager.h"

REGISTER(UpgradeConfirmationChallenge);

void UpgradeConfirmationChallenge::Populate(ChallengeEffect challenge) {
    auto base = Get<UpgradeConfirmationBase>();
    base->Offer(UpgradeOption::UpgradeType::ADD_CHALLENGE, UpgradeConfirmationBase::LOC_TERM_ACCEPT, 0);
    base->SetAcceptSound(challengeAcceptSfx);
    auto data = ChallengeManager::Instance().GetDataForChallenge(challenge);
    base->itemImage->sprite = data->sprite;
    challengeName->SetKey(data->nameKey());
    challengeDescription->SetKey(data->descKey());
    base->ShowKeywordDescriptions(Localization::EnglishText(data->descKey()));
}
