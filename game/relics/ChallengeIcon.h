#pragma once

#include "engine/interface/Graphic.h"
#include "game/relics/ChallengeEffect.h"

class Rectangle;
class Selectable;

// The picture of a challenge, with a tooltip for whoever points at it or selects it.
class ChallengeIcon : public Component {
    FIELDS(ChallengeIcon, Component, tooltipAnchor, challenge, alwaysShowTooltip, hoverWaitTime, selectable,
           shouldShowTooltip)
    OPERATIONS(&ChallengeIcon::SetChallenge)

public:
    static constexpr float FADE_TIME = 0.3f;
    static constexpr float FADE_ALPHA = 0.4f; // of the others while one shows its tooltip

    using ChallengeTooltip = Event<ChallengeEffect, Ref<Rectangle>, Vec2>;
    using HideChallengeTooltip = Event<bool>;
    static inline ChallengeTooltip ShowTooltip;
    static inline HideChallengeTooltip HideTooltip;

    Vec2 tooltipAnchor{0.5f, 0.5f};
    ChallengeEffect challenge{};
    bool alwaysShowTooltip = false; // without waiting for the pointer
    float hoverWaitTime = 0.2f;
    Ref<Selectable> selectable;
    bool shouldShowTooltip = true;

    void SetChallenge(ChallengeEffect shown);
    Ref<Image> Picture() const { return Get<Image>(); } // also before the icon was ever active

    void Enabled() override;
    void Frame() override;
    void PointerEntered(const PointerEvent&) override { _isMouseOver = true; }
    void PointerLeft(const PointerEvent&) override;
    void Selected() override { Open(); }
    void Deselected() override { Close(); }

private:
    void CheckDuplicateTooltip(ChallengeEffect displayed, Ref<Rectangle> icon, Vec2 anchor);
    void OnASlotIconShowingTooltip(ChallengeEffect displayed, Ref<Rectangle> icon, Vec2 anchor);
    void OnASlotIconHidingTooltip(bool onDisable);
    void Open();
    void Close();
    void FadeTo(float alpha);

    float _hoverTime = 0;
    bool _isMouseOver = false, _isShowingTooltip = false, _isShowingTooltipWithMouseInput = false;
    bool _queueCheckForHideTooltip = false; // a click elsewhere closes the tooltip a frame later
};

// On a button with a challenge's icon: the tooltip for whoever is about to press it.
class ChallengeButtonHandleInput : public Component {
    FIELDS(ChallengeButtonHandleInput, Component, selectionArrow)

public:
    Ref<Image> selectionArrow; // may be missing

    void Highlight(bool followMouse);
    void UnHighlight();
    void StartFixAlignmentRoutine() { StartRoutine(FixAlignment()); }

    void Started() override { StartFixAlignmentRoutine(); }
    void Disabled() override { UnHighlight(); }
    void PointerEntered(const PointerEvent&) override;
    void PointerLeft(const PointerEvent&) override;
    void Selected() override { Highlight(false); }
    void Deselected() override { UnHighlight(); }

private:
    Routine FixAlignment();

    bool _hovering = false, _highlighted = false;
    ChallengeEffect _challenge{};
};
