#include "game/input/SelectionScrolling.h"

#include "engine/interface/EventSystem.h"
#include "game/input/ControllerInputManager.h"

REGISTER(EnsureGridItemIsVisible, ScrollBarContentScroller);

Ref<Rectangle> SelectionBelow::New(const Object& parent) {
    auto events = EventSystem::Current();
    Ref selected = events ? events->Selection() : nullptr;
    bool changed = std::exchange(_last, selected) != selected;
    if (!changed || !selected || selected == &parent || !selected->IsInside(parent)) return nullptr;
    return ControllerInputManager::IsPointerBased() ? nullptr : selected->Get<Rectangle>();
}

void EnsureGridItemIsVisible::Created() { _scrollRect = object->GetInParents<ScrollView>(); }
void EnsureGridItemIsVisible::Enabled() { _scrollRect->SetNormalizedPosition({0, 1}); }

float EnsureGridItemIsVisible::PositionFor(float contentHeight, float itemTop, float itemHeight) {
    if (itemHeight >= itemTop) return 1;
    return itemTop >= contentHeight - itemHeight ? 0 : 1 - itemTop / contentHeight;
}

void EnsureGridItemIsVisible::Frame() {
    Ref item = _selection.New(*object);
    if (!item) return;
    if (useParent) item = item->object->Parent()->Get<Rectangle>();
    float position = PositionFor(Get<Rectangle>()->Height(), std::abs(item->AnchoredPosition().y), item->Height());
    _scrolling.Kill();
    _scrolling = Tween::To(
        _scrollRect, [](ScrollView& view) { return view.NormalizedPosition().y; },
        [](ScrollView& view, float y) {
            view.SetNormalizedPosition({view.NormalizedPosition().x, y});
        },
        position, 0.35f);
    if (UseUnscaledTime) _scrolling.RealTime();
}

void ScrollBarContentScroller::Enabled() {
    if (!_scrollbar) _scrollbar = object->GetInChildren<Scrollbar>();
    if (_scrollbar) _scrollbar->Set(1);
}

void ScrollBarContentScroller::Frame() {
    Ref item = _selection.New(*object);
    if (!item) return;
    float top = std::abs(item->AnchoredPosition().y), bottom = top + item->Height();
    Vec2 scrolled = ContentPanel->AnchoredPosition();
    float window = ScrollRectTransform->Height();
    if (bottom > scrolled.y + window)
        scrolled.y = bottom - window;
    else if (scrolled.y > top)
        scrolled.y = top;
    ContentPanel->SetAnchoredPosition(scrolled);
}
