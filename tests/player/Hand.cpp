#include "tests/player/Hand.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Selectable.h"
#include "engine/view/Camera.h"
#include "engine/view/Screen.h"

namespace {

Vec2 MiddleOnScreen(const Selectable& selectable) {
    Vec2 middle = selectable.object->Get<Rectangle>()->WorldBounds().Center();
    bool onScreen = Canvas::RootOf(*selectable.object)->space == Canvas::Space::Screen;
    return onScreen ? middle * Screen::PixelsPerCanvasUnit() : Camera::Main()->ToScreen(middle);
}

}

void Hand::PointAt(Vec2 worldPosition) {
    if (auto camera = Camera::Main()) InputSource::FeedMouseMove(camera->ToScreen(worldPosition));
}

void Hand::Press() {
    InputSource::FeedMouseButton(InputSource::MouseButton::Left, true);
    InputSource::FeedMouseButton(InputSource::MouseButton::Left, false);
}

void Hand::Type(const char* key) {
    InputSource::FeedKey(InputSource::KeyNamed(key), true);
    InputSource::FeedKey(InputSource::KeyNamed(key), false);
}

bool Hand::ClickButton(std::string_view name, const Ref<Object>& window) {
    for (Selectable* selectable : Selectable::AllActive())
        if (selectable->object->name == name && selectable->IsUsable() &&
            (!window || selectable->object->Parent() == window)) {
            InputSource::FeedMouseMove(MiddleOnScreen(*selectable));
            Press();
            return true;
        }
    return false;
}
