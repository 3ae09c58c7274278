#pragma once

#include "engine/core/Component.h"

class Selectable;

// What the pointer did, as the hooks of Component get it.
struct PointerEvent {
    enum class Button { Left, Right, Middle };

    Vec2 position;  // pixels of the window
    Vec2 delta;     // since the last frame
    Vec2 pressedAt; // where the button went down
    Vec2 world;     // the same place in the plane of what was hit
    Vec2 worldDelta;
    Button button = Button::Left;
    float wheel = 0; // notches, upwards positive
    bool dragging = false;
    Ref<Object> target; // the foremost thing under the pointer
};

// Leads the pointer, keys and pads to interface elements and to colliders of the world. One sits on the object tagged
// "InputSystem" of every scene with input.
class EventSystem : public Component {
    FIELDS(EventSystem, Component, firstSelected, moveDelay, moveRepeat, dragDistance)
    OPERATIONS(&EventSystem::Select)

public:
    Ref<Object> firstSelected; // when the scene starts
    float moveDelay = 0.4f;    // seconds until a held direction repeats
    float moveRepeat = 0.12f;
    float dragDistance = 12; // canvas units a finger may slip before a press turns into a drag

    static Ref<EventSystem> Current();

    // Selecting tells the old object and then the new one, inside the call. An object that goes inactive stays
    // selected.
    void Select(Ref<Object> object);
    Ref<Object> Selection() const { return _selected; }

    // Everything under the pointer: interface in front, then the world.
    std::vector<Ref<Object>> Hits() const { return _hits; }
    bool IsOverInterface() const { return _overInterface; }

    // Runs once each frame, after the frame hooks.
    void Update();
    void Enabled() override;
    void Started() override;
    void Disabled() override;

    // Colliders at a place of the world, the foremost first. Physics gives it.
    static inline std::vector<Ref<Object>> (*worldHits)(Vec2 point) = nullptr;

private:
    struct Hit {
        Ref<Object> object;
        Vec2 world;
    };
    void FindHits();
    void Hover(Ref<Object> target);
    void Press();
    void Drag();
    void Release();
    void ReadKeys();
    bool MoveSelection(Vec2 way);

    Ref<Object> _selected, _hovered, _pressed, _dragged;
    std::vector<Ref<Object>> _entered, _hits;
    PointerEvent _pointer;
    bool _overInterface = false, _selecting = false, _clickable = false;
    Vec2 _lastWay;
    float _nextMove = 0;
};
