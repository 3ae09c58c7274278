#include "game/rooms/Reward.h"

#include "game/attacks/Attack.h"
#include "game/deck/DeckManager.h"
#include "game/input/UIButtonClickEventDispatcher.h"
#include "game/orb/PachinkoBall.h"
#include "game/relics/Relic.h"
#include "game/relics/RelicManager.h"
#include "game/ui/hud/TooltipManager.h"

void Reward::DisableTooltip() const {
    if (auto tooltips = TooltipManager::Instance()) tooltips->HideTooltip();
}

OrbReward::OrbReward(Ref<Object> orbTemplate) : Orb(std::move(orbTemplate)), _attack(Orb->Get<Attack>()) {
    if (!_attack || !Orb->Get<PachinkoBall>()) {
        Log::Error(Orb->name + " is offered as an orb, but isn't one.");
        return;
    }
    _attack->UpdateBattleParameters();
    _visuals = OrbUIUtils::GetOrbVisuals(Orb);
}

void OrbReward::Grant() const {
    UIButtonClickEventDispatcher::OnUIButtonClicked(ButtonSfx::AddOrb);
    Content::Only<DeckManager>()->AddOrbToDeck(Orb);
}

void OrbReward::DrawTooltip(Vec3 position) const {
    auto tooltips = TooltipManager::Instance();
    if (!tooltips || !_attack) return;
    OrbUIUtils::PrepareToShow(_attack);
    tooltips->ShowTooltipOrb(_attack, position, AboveSlot, false);
}

void RelicReward::Grant() const {
    UIButtonClickEventDispatcher::OnUIButtonClicked(ButtonSfx::AddRelic);
    Relics()->AddRelic(Relic);
}

const Sprite* RelicReward::GetSprite() const { return Relic->sprite; }

void RelicReward::DrawTooltip(Vec3 position) const {
    if (auto tooltips = TooltipManager::Instance()) tooltips->ShowTooltipRelic(Relic, position, AboveSlot, true);
}
