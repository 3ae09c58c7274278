#pragma once

#include "engine/app/App.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/input/InputSource.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/EventSystem.h"
#include "engine/interface/Selectable.h"
#include "engine/view/Screen.h"
#include "tests/Headless.h"

#include <gtest/gtest.h>

// An empty canvas, and the mouse, fingers and keys for what tests put on it.
class InterfaceFixture : public testing::Test {
protected:
    InterfaceFixture() : app(Headless()) {
        app.Frame();
        app.Frame();
        Object::Make("Camera")->Add<Camera>();
        events = Object::Make("Input")->Add<EventSystem>();
        canvas = Object::Make("Canvas")->Add<Canvas>();
    }
    ~InterfaceFixture() override { InputSource::Reset(); }

    Ref<Object> Put(const char* templateName, Vec2 position, std::string name = "Widget", Ref<Object> parent = {}) {
        auto widget = Content::Template(templateName)->Copy(parent ? parent : Ref<Object>(canvas->object));
        widget->name = std::move(name);
        widget->Get<Rectangle>()->SetAnchoredPosition(position);
        return widget;
    }
    Ref<Button> PutButton(Vec2 position, std::string name = "Button") {
        auto button = Put("PlainButton", position, std::move(name))->Get<Button>();
        listening.push_back(button->onClick.Add([this] { clicks++; }));
        return button;
    }
    // Canvas units from the middle of the screen, as pixels.
    static Vec2 Pixel(Vec2 place) { return (place + Screen::CanvasSize() * 0.5f) * Screen::PixelsPerCanvasUnit(); }
    void MoveMouse(Vec2 place) {
        InputSource::FeedMouseMove(Pixel(place));
        app.Frame();
    }
    void PressMouse(bool down) {
        InputSource::FeedMouseButton(InputSource::MouseButton::Left, down);
        app.Frame();
    }
    void Click(Vec2 place) {
        MoveMouse(place);
        PressMouse(true);
        PressMouse(false);
    }
    void Tap(Key key) {
        InputSource::FeedKey(key, true);
        app.Frame();
        InputSource::FeedKey(key, false);
        app.Frame();
    }

    App app;
    Ref<EventSystem> events;
    Ref<Canvas> canvas;
    std::vector<Subscription> listening;
    int clicks = 0;
};
