#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Rectangle.h"

class Relic;

// A relic's picture with its counter. Pointing at it, tapping or selecting it asks for its tooltip.
class RelicIcon : public Component {
    FIELDS(RelicIcon, Component, tooltipAnchor, flashTime, fadeTime, hoverWaitTime, alwaysShowTooltip,
           shouldShowTooltip, newRewardIndicator, fadeColor, countdownText, xImage, picture)

public:
    using RelicTooltip = Event<Ref<Relic>, Ref<Rectangle>, Vec2>;
    using HideRelicTooltip = Event<bool>;
    static inline RelicTooltip ShowTooltip;
    static inline HideRelicTooltip HideTooltip; // whether an icon went away

    Vec2 tooltipAnchor{0.5f, 0.5f};
    float flashTime = 0.2f, fadeTime = 0.6f, hoverWaitTime = 0.2f;
    bool alwaysShowTooltip = false; // without the pointer
    bool shouldShowTooltip = true;
    Ref<Object> newRewardIndicator;
    Color fadeColor; // while another one shows its tooltip
    Ref<Label> countdownText;
    Ref<Image> xImage;
    Ref<Image> picture; // its own image when none
    Ref<Relic> relic;
    bool grayScaleActive = false, paused = false;

    virtual void SetRelic(Ref<Relic> shown);
    void SetCountdownText(const std::string& text);
    void ResetCountdownText();
    void HideCountdownText();
    virtual void Flash();
    void ApplyGrayscale() { SetGray(true); }
    void RemoveGrayscale() { SetGray(false); }
    void ApplyXOut() { SetPaused(true); }
    void RemoveXOut() { SetPaused(false); }
    void Remove();
    void Delete() { object->Destroy(); }
    Ref<Image> image() const { return picture ? picture : Get<Image>(); }

    void Created() override;
    void Enabled() override;
    void Frame() override;
    void Disabled() override;
    void PointerEntered(const PointerEvent&) override { _isMouseOver = true; }
    void PointerLeft(const PointerEvent&) override;
    void Selected() override;
    void Deselected() override;

private:
    void SetGray(bool on);
    void SetPaused(bool on);
    void OpenTooltip();
    void OtherShown(Ref<Relic> shown, Ref<Rectangle> icon, Vec2 anchor);
    void OtherHidden(bool onDisable);
    void TintTo(Color picture, Color text);

    Color origColor, _textOrigColor, _textFadeColor;
    float _hoverTime = 0;
    bool _isMouseOver = false, _isShowingTooltip = false, _isShowingTooltipWithMouseInput = false;
    bool _queueCheckForHideTooltip = false; // a press elsewhere closes it a frame later
    std::vector<Tween> _tints;
};
