#pragma once

#include "engine/Engine.h"

class Enemy;

// Marks the enemy that the player aims at. A press on it chooses the enemy.
class TargetingUI : public Component {
    FIELDS(TargetingUI, Component, ignoreAutoCorrectTargetingBox)

public:
    Ref<::Enemy> Enemy();
    void SetTargeting(bool status);

    void Enabled() override;
    void PointerPressed(const PointerEvent&) override;
    void PointerEntered(const PointerEvent&) override;
    void PointerLeft(const PointerEvent&) override;

private:
    bool ignoreAutoCorrectTargetingBox = false;
    Ref<::Enemy> _enemy;
};

// The ring of an enemy's mark. It lies under whoever the orb will hit: the chosen enemy, or one that stands in its way.
class TargetRing : public Component {
    FIELDS(TargetRing, Component)

public:
    void Created() override;
    void Disabled() override;
    void Frame() override;

private:
    Vec3 _place, _scale; // under its own enemy
};
