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
// Whoever is chosen sees it first, so that everybody understands what became of their choice.
class TargetRing : public Component {
    FIELDS(TargetRing, Component)

public:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Frame() override;

private:
    Vec2 SeenAt() const { return Pose::Of(*object).place.Offset(); } // who has no room stands beside their place
    void ShowAt(Vec2 place);
    void Return();                  // to its own enemy, where others look for it
    static inline Vec2 _lastSeenAt; // whoever's it was
    static inline double _lastSeen = -1;

    Ref<BattleController> _battle;
    Ref<Enemy> _chosen;
    Vec3 _place, _scale; // there
    float _visit = 0;    // seconds that it still stays there
};
