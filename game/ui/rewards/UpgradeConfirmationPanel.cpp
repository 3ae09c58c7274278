#include "game/ui/rewards/UpgradeConfirmationPanel.h"

#include "engine/interface/Label.h"
#include "engine/text/Localization.h"
#include "game/attacks/Attack.h"
#include "game/input/UIButtonClickEventDispatcher.h"
#include "game/orb/PachinkoBall.h"
#include "game/orb/UnlimitedUpgrades.h"
#include "game/relics/Relic.h"
#include "game/rooms/Reward.h"
#include "game/ui/hud/TooltipManager.h"
#include "game/ui/rewards/UpgradeConfirmationBase.h"
#include "game/ui/rewards/UpgradeDetailsManager.h"

REGISTER(UpgradeConfirmationPanel);

using UpgradeType = UpgradeOption::UpgradeType;

void UpgradeConfirmationPanel::Enabled() {
    if (_acceptAudioDispacher) _acceptAudioDispacher->sfxOverride = orbAcceptSFX;
    if (auto tooltips = TooltipManager::Instance()) tooltips->HideTooltip();
    if (_shouldBlockToolbarButtonInput) isOpen = true;
}

void UpgradeConfirmationPanel::Disabled() { isOpen = false; }

void UpgradeConfirmationPanel::Offer(UpgradeType type, const char* term, const Ref<Object>& orb) {
    if (!_confirmationButton) return;
    _confirmationButton->SetActive(true);
    _confirmationText->text = Localization::Text(term);
    auto option = _confirmationButton->Get<UpgradeOption>();
    option->upgradeType = type;
    option->SetSpecifiedOrb(orb);
}

void UpgradeConfirmationPanel::PopulateDataForOrbUpgrade(Ref<Object> orb) {
    auto attack = orb->Get<Attack>();
    if (attack->HasUpgrade())
        Offer(UpgradeType::UPGRADE_CONFIRMED, UpgradeConfirmationBase::LOC_TERM_UPGRADE, orb);
    else
        _confirmationButton->SetActive(false);
    _orbImage->sprite = orb->Get<PachinkoBall>()->sprite();
    PopulateOrbLevelDisplay(attack);
    auto& next = attack->NextLevelPrefab;
    _upgradeDetailsManager->PopulateUpgradeDetails(attack, orb->Get<UnlimitedUpgrades>() ? attack
                                                           : next                        ? next->Get<Attack>()
                                                                                         : nullptr);
}

void UpgradeConfirmationPanel::PopulateOrbLevelDisplay(Ref<Attack> attack) {
    bool shown = attack->Level > 0 || attack->NextLevelPrefab;
    _levelTextHolder->object->SetActive(shown);
    if (!shown) return;
    _levelTextHolder->sprite = attack->Level == 1   ? _orbLevel1Sprite
                               : attack->Level == 2 ? _orbLevel2Sprite
                                                    : _orbLevel3Sprite;
}

void UpgradeConfirmationPanel::PopulateDataForNewOrb(Ref<Object> orb) {
    Offer(UpgradeType::NEW_ORB_CONFIRMED, UpgradeConfirmationBase::LOC_TERM_ADD, orb);
    PopulateSingleOrbDetails(orb);
}

void UpgradeConfirmationPanel::PopulateDataForRemoveOrb(Ref<Object> orb) {
    Offer(UpgradeType::REMOVE_ORB_CONFIRMED, UpgradeConfirmationBase::LOC_TERM_REMOVE, orb);
    PopulateSingleOrbDetails(orb);
}

void UpgradeConfirmationPanel::PopulateDataForDuplication(Ref<Object> orb) {
    Offer(UpgradeType::DUPLICATE_ORB_CONFIRMED, UpgradeConfirmationBase::LOC_TERM_DUPLICATE, orb);
    PopulateSingleOrbDetails(orb);
}

void UpgradeConfirmationPanel::PopulateDataForInspectOrb(Ref<Object> orb) {
    if (_confirmationButton) _confirmationButton->SetActive(false);
    PopulateSingleOrbDetails(orb);
}

void UpgradeConfirmationPanel::PopulateDataForReward(const std::shared_ptr<Reward>& reward) {
    if (auto orb = std::dynamic_pointer_cast<OrbReward>(reward)) PopulateDataForNewOrb(orb->Orb);
    if (auto relic = std::dynamic_pointer_cast<RelicReward>(reward)) PopulateDataForRelic(relic->Relic);
}

void UpgradeConfirmationPanel::PopulateSingleOrbDetails(Ref<Object> orb) {
    if (!orb) return;
    _orbImage->sprite = orb->Get<PachinkoBall>()->sprite();
    auto attack = orb->Get<Attack>();
    if (!attack) return;
    PopulateOrbLevelDisplay(attack);
    _upgradeDetailsManager->PopulateSingleOrbDetails(attack);
}

void UpgradeConfirmationPanel::PopulateDataForRelic(Ref<Relic> relic) {
    Offer(UpgradeType::ACCEPT_RELIC, UpgradeConfirmationBase::LOC_TERM_ADD, nullptr);
    if (_acceptAudioDispacher) _acceptAudioDispacher->sfxOverride = relicAcceptSFX;
    _orbImage->sprite = relic->sprite;
    _levelTextHolder->object->SetActive(false);
    _upgradeDetailsManager->PopulateRelicDetails(relic);
}
