#pragma once

#include "engine/interface/Graphic.h"
#include "engine/interface/Rectangle.h"
#include "engine/view/SpriteRenderer.h"

// Follows a value without ever overshooting it.
float SmoothDamp(float current, float target, float& speed, float time, float delta);

// A health bar. It spans the maximum and what was taken away from that, which shows as a part of its own.
class UpdateSlider : public Component {
    FIELDS(UpdateSlider, Component, SliderLerpTime, SliderFlashTime, fill, trail, background, backgroundRect,
           maxHPReductionRect, selfDamagePreview, skull, C19Background)

public:
    float SliderLerpTime = 0.5f, SliderFlashTime = 0.2f;
    Ref<Rectangle> maxHPReductionRect;

    void UpdateSize(float currentHealth, float maxHealth, float reductionToMaxHP, bool maxZero);
    void ShowSelfDamagePreview(float selfDamage, float maxHealth, bool willKill);
    void HideSelfDamagePreview();
    void SetIsC19ExtraEnemy();
    float TargetShare() const { return _targetValue; }
    float TargetReductionShare() const { return _targetMaxHPReductionValue; }

    void Enabled() override;
    void Frame() override;
    void Disabled() override;

private:
    Routine Flash();
    void SetWidth(const Ref<Rectangle>& part, float share) const;

    Ref<Image> fill, trail, background; // the trail shows what was just lost
    Ref<Rectangle> backgroundRect;
    Ref<Rectangle> selfDamagePreview; // what the next shot costs
    Ref<Object> skull;                // it costs the life
    const Sprite* C19Background = nullptr;

    float _targetValue = 1, _currentValue = 1, _speed = 0;
    float _targetMaxHPReductionValue = 0, _currentMaxHPReductionValue = 0, _reductionSpeed = 0;
    float _total = 0; // health of the whole bar
    Color _initialColour{1, 0, 0, 1};
    bool _colorSet = false;
    RoutineHandle _flash;
};

// A bar that is one sprite.
class UpdateBar : public Component {
    FIELDS(UpdateBar, Component, BarLerpTime, BarFlashTime)

public:
    float BarLerpTime = 0.5f, BarFlashTime = 0.2f;
    void UpdateSize(float percent); // 1 is all

    void Enabled() override;
    void Frame() override;

private:
    Routine Flash();
    Ref<SpriteRenderer> _renderer;
    float _initialScale = 1, _targetScale = 1, _currentScale = 1, _speed = 0;
    Color _initialColour;
};
