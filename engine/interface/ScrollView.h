#pragma once

#include "engine/interface/Slider.h"

// A window onto something larger. It moves by dragging, by the wheel and by its scrollbars.
class ScrollView : public Element {
    FIELDS(ScrollView, Element, content, window, horizontal, vertical, horizontalBar, verticalBar, wheelStep)

public:
    Ref<Rectangle> content;
    Ref<Rectangle> window;                    // its own rectangle when none
    bool horizontal = false, vertical = true; // which ways it may be moved; both off leaves that to code
    Ref<Scrollbar> horizontalBar, verticalBar;
    float wheelStep = 60; // canvas units for each notch
    Event<Vec2> onChanged;

    // (0, 1) is the upper left end, (1, 0) the lower right one.
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    void StopMoving() { _speed = {}; }
    Rectangle& Window() const;

    void Enabled() override;
    void Late() override;
    void LayOutAfterChildren() override;
    void DragBegan(const PointerEvent& event) override;
    void Dragged(const PointerEvent& event) override;
    void DragEnded(const PointerEvent& event) override;
    void Scrolled(const PointerEvent& event) override;

private:
    void MoveContent(Vec2 by);
    Vec2 _speed; // it glides on after a swipe
    Vec2 _seen{-1, -1};
    bool _dragged = false;
};
