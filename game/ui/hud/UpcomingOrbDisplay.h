#pragma once

#include "engine/interface/Canvas.h"
#include "engine/view/SpriteRenderer.h"

class Attack;
class BattleController;
class Label;
class PachinkoBall;
class SnowballDmgAndSize;

// One orb of the column beside the board, and later the one that is about to be shot.
class UpcomingOrbDisplay : public Component {
    FIELDS(UpcomingOrbDisplay, Component, _textCanvas, _levelSpecificFrame, _orbLevel2Sprite, _orbLevel3Sprite,
           _mainOrbLevelFrameMask, _selectionIndicator)

public:
    static constexpr float HOVER_MOUSE_TIME = 0.2f;

    void Initialize(Ref<Object> orb, Ref<BattleController> battleController);
    void UpdateDetails();
    void UpdatePersistentOrb(int persistLevel); // below 0: it won't come back
    void StartTextCanvasFade();
    void PreSetActive();
    void SetActive();
    void DisableActiveTransform() { _blockTracking = true; }
    void RevealFrame(float seconds);
    Ref<Attack> attack() const { return _attack; }
    static int DisplayLevel(const Ref<Attack>& attack);

    void Created() override;
    void Enabled() override;
    void Frame() override;
    void PointerEntered(const PointerEvent&) override { _hovering = true; }
    void PointerLeft(const PointerEvent&) override;
    void PointerPressed(const PointerEvent&) override;
    void Selected() override;
    void Deselected() override;

private:
    void FindAimedOrb();
    void ShowTooltip();
    void HideTooltip();
    void CritActivated();
    void HealthDepleted();
    void ShotFired(Vec2) { _blockTracking = true; }
    void InventoryToggled(bool open);
    void SnowballGrew(Ref<SpriteRenderer> snowball);

    Ref<CanvasGroup> _textCanvas; // how often it still comes back
    Ref<SpriteRenderer> _levelSpecificFrame;
    const Sprite *_orbLevel2Sprite = nullptr, *_orbLevel3Sprite = nullptr;
    Ref<Object> _mainOrbLevelFrameMask, _selectionIndicator;

    bool _isActiveOrb = false, _blockTracking = false;
    float _mouseOverTime = 0;
    bool _hovering = false, _isTooltipDisplaying = false;
    Ref<BattleController> _battleController;
    Ref<Animator> _animator;
    Ref<SpriteRenderer> _renderer;
    Ref<CircleCollider> _collider;
    Ref<Object> _aimingShotTransform;
    Ref<Attack> _attack;
    Ref<SnowballDmgAndSize> _currentOrbSnowballComponent;
    Vec3 _defaultScale{1, 1, 1}, _defaultSelectionIndicatorScale{1, 1, 1};
    float _defaultColliderRadius = 0.5f;
};
