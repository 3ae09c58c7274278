#include "game/rooms/TextScenarioInteractions.h"

#include "game/input/ControllerMenuHookup.h"
#include "game/input/Selecting.h"
#include "game/input/UIButtonClickEventDispatcher.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/ui/common/PauseMenu.h"
#include "game/ui/hud/InventoryViewController.h"
#include "game/ui/hud/RelicIcon.h"
#include "game/ui/hud/Tooltip.h"
#include "game/ui/rewards/UpgradeConfirmationRelic.h"

REGISTER(TextScenarioInteractions);

void TextScenarioInteractions::Enabled() {
    Listen(UpgradeOption::OnUpgradeOptionClicked, &TextScenarioInteractions::HandleUpgradeOptionClicked);
    mainText->SetActive(false);
    isOpen = true;
}

void TextScenarioInteractions::Disabled() {
    if (std::exchange(isOpen, false) && mainText) mainText->SetActive(true);
}

void TextScenarioInteractions::OfferRelic(RelicRarity rarity, int numChoices) {
    auto relics = Relics();
    auto drawn = relics->GetMultipleRelicsOffOfQueue(numChoices, rarity, false);
    std::vector rarities(drawn.size(), rarity);
    Offer(relics->CheckAndUpdateSeededRelicOffers(drawn, rarities), true);
}

void TextScenarioInteractions::Offer(const std::vector<Ref<Relic>>& relics, bool skippable) {
    object->SetActive(true);
    auto icons = relicPanel->GetAllInChildren<RelicIcon>(true);
    for (size_t i = 0; i < icons.size(); i++) {
        auto button = icons[i]->object->Parent();
        button->SetActive(i < relics.size());
        if (i >= relics.size()) continue;
        icons[i]->SetRelic(relics[i]);
        if (auto texts = button->Get<Tooltip>()) texts->Initialize(relics[i]);
    }
    skipRelicButton->SetActive(skippable);
    IgnoreDoublePress(); // they lie where the answers were
    StartRoutine(SetSelectedButton(icons.front()->object->Parent()));
}

Routine TextScenarioInteractions::SetSelectedButton(Ref<Object> button) {
    co_await NextFrame();
    ControllerMenuHookup::Choose(button);
}

void TextScenarioInteractions::HandleUpgradeOptionClicked(UpgradeType type, Ref<Object> button, Ref<Object>) {
    if (PauseMenu::Paused || InventoryViewController::isOpen) return;
    if (type == UpgradeType::INSPECT_RELIC) {
        ShowRelicDetails(button, button->GetInChildren<RelicIcon>()->relic);
    } else if (type == UpgradeType::ACCEPT_RELIC) {
        RelicIcon::HideTooltip(false);
        UIButtonClickEventDispatcher::OnUIButtonClicked(ButtonSfx::AddRelic);
        upgradeConfirmationRelic->object->SetActive(false);
        Relics()->AddRelic(_stagedRelic);
        End();
    } else if (type == UpgradeType::SKIP) {
        End();
    }
}

void TextScenarioInteractions::ShowRelicDetails(const Ref<Object>& clickedButton, const Ref<Relic>& relic) {
    RelicIcon::HideTooltip(false);
    upgradeConfirmationRelic->object->SetActive(true);
    upgradeConfirmationRelic->Populate(relic, 0);
    upgradeConfirmationRelic->Get<SubMenuControllerConnection>()->setActiveOnReturn = clickedButton;
    _stagedRelic = relic;
}

void TextScenarioInteractions::End() {
    OnInteractionComplete();
    object->SetActive(false);
}
