#pragma once

#include "engine/Engine.h"
#include "engine/graphics/Pixels.h"
#include "engine/view/SpriteValue.h"

class TargetingManager;

// The pointer's picture tells what a click will do. One serves all scenes.
class CursorManagement : public Component {
    FIELDS(CursorManagement, Component, normalCursor, targetCursor, readyToShootCursor, duringShotCursor, _hotspot)

public:
    NESTED_ENUM(CursorState, NONE = 0, REGULAR = 1, AWAITING_SHOT = 2, TARGETING = 3, DURING_SHOT = 4)
    CursorState state() const { return _state; }

    void Created() override;
    void Started() override;
    void Frame() override;

private:
    void OnMouseHoverEnemy();
    void OnMouseHoverExitEnemy();
    void OnShotFired();
    void OnBallCreationComplete();
    void OnTurnComplete();
    void SwitchToShoot();
    void ReturnToRegular();
    void OnOverlayToggled(bool open);
    void ForceReturnToRegular() { Force(CursorState::REGULAR); }
    void ForceAwaitingShot() { Force(CursorState::AWAITING_SHOT); }
    void Force(CursorState state);
    void SetCursorForState(CursorState state);
    static bool Hardware();

    const Sprite *normalCursor = nullptr, *targetCursor = nullptr, *readyToShootCursor = nullptr,
                 *duringShotCursor = nullptr;
    Vec2 _hotspot{16, 4};                  // pixels from the upper left corner
    std::map<const Sprite*, Pixels> _read; // the pictures, as reading one holds the game up
    static inline Ref<CursorManagement> _instance;
    Ref<TargetingManager> _targetingManager;
    bool _hoveringOnEnemy = false, _shotInFlight = false, _overlayToggled = false, _useHardwareCursor = false;
    CursorState _state = CursorState::NONE, _previousState = CursorState::NONE;
};
