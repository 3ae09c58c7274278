#pragma once

#include "engine/Engine.h"

// Tells of the pointer over the pegboard: where the player aims and fires.
class PlayfieldMouseDetector : public Component {
    FIELDS(PlayfieldMouseDetector, Component)
    OPERATIONS(&PlayfieldMouseDetector::DisableSelf)

public:
    using MouseClicked = Event<>;
    using MouseDragged = Event<>;
    using MouseUp = Event<>;
    static inline MouseClicked OnMouseClicked;
    static inline MouseDragged OnMouseDragged;
    static inline MouseUp OnMouseUp;
    static inline Event<> OnPlayfieldMouseHoverEnter, OnPlayfieldMouseHoverExit;
    Event<> OnPlayfieldMouseDetectorToggled;

    static constexpr float DiscardBlockTime = 1.5f; // at most: a press meant for the last orb must not fire the next
    void DisableSelf() { object->SetActive(false); }
    void StartDiscardBlock() { _discardBlock = true; }
    void EndDiscardBlock() { _discardBlock = false; }

    void Enabled() override;
    void Disabled() override;
    void Frame() override;
    void FocusChanged(bool focused) override;
    void PointerPressed(const PointerEvent&) override { Tell(OnMouseClicked); }
    void Dragged(const PointerEvent&) override { Tell(OnMouseDragged); }
    void PointerReleased(const PointerEvent&) override { Tell(OnMouseUp); }
    void PointerEntered(const PointerEvent&) override { OnPlayfieldMouseHoverEnter(); }
    void PointerLeft(const PointerEvent&) override { OnPlayfieldMouseHoverExit(); }

private:
    void Tell(const Event<>& what) const;
    Routine SetFocusAtEndOfFrame(bool focused);
    bool _isInFocus = true;
    bool _discardBlock = false;
    float _discardBlockTimer = 0;
};
