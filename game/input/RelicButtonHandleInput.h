#pragma once

#include "engine/Engine.h"

class Image;
class Relic;
class RelicIcon;

// On a button of a relic choice: an arrow and the relic's tooltip while it is pointed at or selected.
class RelicButtonHandleInput : public Component {
    FIELDS(RelicButtonHandleInput, Component, selectionArrow)

public:
    Ref<Image> selectionArrow;
    void StartFixAlignmentRoutine(); // when the buttons have moved

    void Started() override { StartFixAlignmentRoutine(); }
    void Disabled() override { Unhighlight(); }
    void Selected() override { Highlight(false); }
    void Deselected() override { Unhighlight(); }
    void PointerEntered(const PointerEvent&) override;
    void PointerLeft(const PointerEvent&) override;

private:
    Routine FixAlignment();
    void Highlight(bool followPointer);
    void Unhighlight();
    Ref<Relic> _relic;
    bool _hovering = false, _highlighted = false;
};
