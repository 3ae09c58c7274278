#include "game/ui/rewards/UpgradeConfirmationRelic.h"

#include "engine/text/Numbers.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"

REGISTER(UpgradeConfirmationRelic);

void UpgradeConfirmationRelic::Populate(Ref<Relic> relic, int gold) {
    auto base = Get<UpgradeConfirmationBase>();
    base->Offer(UpgradeOption::UpgradeType::ACCEPT_RELIC, UpgradeConfirmationBase::LOC_TERM_ADD, gold);
    base->SetAcceptSound(relicAcceptSfx);
    base->itemImage->sprite = relic->sprite;
    base->UpdateLocalizationParameters("DECK_SIZE_HEAL_TOTAL", NumberText(RelicManager::GetDeckSizeHealValue()));
    base->UpdateLocalizationParameters("ECHO_CURRENT_DMG", ""); // known in battles only
    relicName->SetKey(relic->nameKey());
    relicDescription->SetKey(relic->descKey());
    base->ShowKeywordDescriptions(Localization::EnglishText(relic->descKey()));
}
