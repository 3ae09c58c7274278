#include "game/relics/ChallengeIcon.h"

#include "engine/input/Input.h"
#include "engine/interface/EventSystem.h"
#include "engine/interface/Rectangle.h"
#include "engine/interface/Selectable.h"
#include "engine/motion/Tween.h"
#include "game/input/Selecting.h"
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

void ChallengeIcon::Frame() {
    if (!shouldShowTooltip) return;
    bool pressed = Input::PointerPressed();
    if (challenge != ChallengeEffect::NONE && !_isShowingTooltip && (_isMouseOver || alwaysShowTooltip)) {
        _hoverTime += Time::Delta();
        if (pressed) _isShowingTooltipWithMouseInput = true;
        if (pressed || alwaysShowTooltip || _hoverTime >= hoverWaitTime) Open();
    }
    if (_queueCheckForHideTooltip && _isShowingTooltip && !_isMouseOver) Close();
    _queueCheckForHideTooltip = pressed;
}

void ChallengeIcon::PointerLeft(const PointerEvent&) {
    _hoverTime = 0;
    _isMouseOver = false;
    if (_isShowingTooltip && !alwaysShowTooltip && !_isShowingTooltipWithMouseInput && !IsTapped(*object)) Close();
}

void ChallengeIcon::Open() {
    _isShowingTooltip = true;
    HideTooltip(false);
    ShowTooltip(challenge, Get<Rectangle>(), tooltipAnchor);
}

void ChallengeIcon::Close() {
    _isShowingTooltip = _isShowingTooltipWithMouseInput = false;
    HideTooltip(false);
}

void ChallengeIcon::CheckDuplicateTooltip(ChallengeEffect displayed, Ref<Rectangle>, Vec2) {
    if (displayed == challenge) return;
    _hoverTime = 0;
    _isMouseOver = _isShowingTooltip = false;
}

void ChallengeIcon::OnASlotIconShowingTooltip(ChallengeEffect, Ref<Rectangle> icon, Vec2) {
    FadeTo(icon == Get<Rectangle>() ? 1 : FADE_ALPHA);
}

void ChallengeIcon::OnASlotIconHidingTooltip(bool) { FadeTo(1); }

void ChallengeIcon::FadeTo(float alpha) {
    Tween::KillAllOf(Picture());
    Tween::Tint(Picture(), {1, 1, 1, alpha}, FADE_TIME);
}

Routine ChallengeButtonHandleInput::FixAlignment() {
    co_await EndOfFrame();
    if (IsSelected(*object)) Highlight(!_hovering);
}

void ChallengeButtonHandleInput::Highlight(bool followMouse) {
    auto icon = object->GetInChildren<ChallengeIcon>();
    _highlighted = true;
    _challenge = icon->challenge;
    if (selectionArrow) {
        Vec3 place = selectionArrow->object->Position();
        selectionArrow->object->SetPosition({object->Position().x, place.y, place.z});
        selectionArrow->object->SetActive(true);
    }
    if (auto tooltips = TooltipManager::Instance())
        tooltips->ShowTooltipChallenge(_challenge, icon->object->Position(), icon->tooltipAnchor, followMouse);
    auto events = EventSystem::Current();
    if (events->Selection() && events->Selection() != object) events->Select(object);
}

void ChallengeButtonHandleInput::UnHighlight() {
    if (!_highlighted) return;
    _highlighted = false;
    if (auto tooltips = TooltipManager::Instance()) tooltips->HideTooltip();
    if (selectionArrow) selectionArrow->object->SetActive(false);
}

void ChallengeButtonHandleInput::PointerEntered(const PointerEvent&) {
    Highlight(true);
    _hovering = true;
}

void ChallengeButtonHandleInput::PointerLeft(const PointerEvent&) {
    UnHighlight();
    _hovering = false;
}
