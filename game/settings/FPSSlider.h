#pragma once

#include "engine/Engine.h"

class Label;
class Slider;
class Toggle;

// Chooses the frame rate, which only counts while the game doesn't wait for the display. Today's options have a row
// that halves it instead.
class FPSSlider : public Component {
    FIELDS(FPSSlider, Component, MaxFPSText, CurrentFPSText, VsyncToggle, _slider)
    OPERATIONS(&FPSSlider::UpdateTargetFramerate, &FPSSlider::ToggleVsync)

public:
    Ref<Label> MaxFPSText, CurrentFPSText;
    Ref<Toggle> VsyncToggle;
    void UpdateTargetFramerate();
    void ToggleVsync();
    void UpdateMaxFramerate(int rate);
    void UpdateSlider();

    void Enabled() override;
    void Frame() override;

private:
    Ref<Slider> _slider; // on its object when none
    float _slidingTimer = 0, _slidingSkipTimer = 0;
};
