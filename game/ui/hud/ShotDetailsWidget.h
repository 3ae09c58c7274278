#pragma once

#include "engine/interface/Rectangle.h"

class OrbInfoWidget;

// The scroll that tells about the drawn orb. It rolls up once the orb is spent.
class ShotDetailsWidget : public Component {
    FIELDS(ShotDetailsWidget, Component, _scrollAnim, _mask, _orbInfoWidget, _maskMinHeight, _maskFullHeight,
           _maskHideTime, _maskDisplayTime)

public:
    static constexpr const char *RollDown = "RollDown", *RollUp = "RollUp";
    void Shorten(float by); // where there is less room
    void Enabled() override;
    void Started() override;

private:
    void NewOrb(Ref<Object> preview);
    void SameOrb(Ref<Object> preview) { Fill(preview); } // nothing unrolls
    bool Fill(const Ref<Object>& preview);
    void OrbAttackEnded(int persistLevel);
    void Close();
    void SetMaskHeight(float height, float seconds);

    Ref<Animator> _scrollAnim;
    Ref<Rectangle> _mask; // as much of the scroll as is open
    Ref<OrbInfoWidget> _orbInfoWidget;
    float _maskMinHeight = 32.5f, _maskFullHeight = 155; // canvas units
    float _maskHideTime = 0.25f, _maskDisplayTime = 0.65f;
    Tween _maskTween;
};
