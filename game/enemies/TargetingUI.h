#pragma once

#include "engine/Engine.h"

class BattleController;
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
    std::optional<Ref<::Enemy>> _enemy; // once it was looked for
};

// The ring of an enemy's mark. It lies under whoever the orb will hit: the chosen enemy, or one that stands in its way.
class TargetRing : public Component {
    FIELDS(TargetRing, Component)

public:
    void Created() override;
    void Enabled() override;
    void Disabled() override { Return(); } // others look where it lies
    void Frame() override;

private:
    void Return(); // to its own enemy

    Ref<BattleController> _battle;
    Ref<Enemy> _chosen;
    Vec3 _place, _scale; // there
};
