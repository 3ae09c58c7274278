#include "game/relics/ChallengeIcon.h"

#include "engine/interface/Graphic.h"
#include "engine/interface/Rectangle.h"
#include "engine/interface/Selectable.h"
#include "engine/motion/Tween.h"
#include "game/relics/ChallengeData.h"
#include "game/relics/ChallengeManager.h"
#include "game/ui/hud/TooltipManager.h"

REGISTER(ChallengeIcon, ChallengeButtonHandleInput);

void ChallengeIcon::Enabled() {
    Listen(ShowTooltip, &ChallengeIcon::CheckDuplicateTooltip);
    Listen(ShowTooltip, &ChallengeIcon::OnASlotIconShowingTooltip);
    Listen(HideTooltip, &ChallengeIcon::OnASlotIconHidingTooltip);
}

void ChallengeIcon::SetChallenge(ChallengeEffect shown) {
    challenge = shown;
    if (auto data = ChallengeManager::Instance().GetDataForChallenge(shown)) Picture()->sprite = data->sprite;
}

Ref<Image> ChallengeIcon::Picture() const { return Get<Image>(); }

void ChallengeIcon::RequestTooltip() { ShowTooltip(challenge, Get<Rectangle>(), tooltipAnchor); }

void ChallengeIcon::CheckDuplicateTooltip(ChallengeEffect displayed, Ref<Rectangle>, Vec2) {
    if (displayed != challenge) Forget();
}

void ChallengeIcon::OnASlotIconShowingTooltip(ChallengeEffect, Ref<Rectangle> icon, Vec2) {
    FadeTo(icon == Get<Rectangle>() ? 1 : FADE_ALPHA);
}

void ChallengeIcon::OnASlotIconHidingTooltip(bool) { FadeTo(1); }

void ChallengeIcon::FadeTo(float alpha) {
    Tween::KillAllOf(Picture());
    Tween::Tint(Picture(), {1, 1, 1, alpha}, FADE_TIME).SurvivesKillAll();
}

void ChallengeButtonHandleInput::ShowTooltip(bool followPointer) {
    auto icon = object->GetInChildren<ChallengeIcon>();
    if (auto tooltips = TooltipManager::Instance(); tooltips && icon)
        tooltips->ShowTooltipChallenge(icon->challenge, icon->object->Position(), icon->tooltipAnchor, followPointer);
}
