#pragma once

#include "engine/interface/Label.h"

class Attack;
class UpgradeConfirmationOrbInspect;

// All about one orb: its name, damage and description.
class OrbInfoWidget : public Component {
    FIELDS(OrbInfoWidget, Component, _nameText, _damageText, _critText, _descriptionText, _defaultColor, _betterColor,
           _worseColor, _upgradeConfirmationPanelInspect)

public:
    void Initialize(Ref<Attack> attack);
    void UpdateDamage();
    void MoveToPosition(Vec3 target, Vec2 offset); // on the side where there is room
    void ShowLargeOrbPreview();                    // in a battle: with all its levels and terms
    void Shorten(float by);                        // its lines, too
    Ref<Attack> attack() const { return _attack; }

    // Where the pivot goes, and which way the offset must be turned to stay inside what is seen.
    struct Placement {
        Vec2 position, offset;
    };
    static Placement PlaceBeside(Vec2 target, Vec2 offset, Vec2 size, Vec2 pivot, const Bounds& seen);

    void Enabled() override;

private:
    void SelfDamageTaken(float) { UpdateDamage(); }
    Ref<Label> _nameText, _damageText, _critText, _descriptionText;
    Color _defaultColor, _betterColor, _worseColor;
    Ref<Attack> _attack;
    Ref<UpgradeConfirmationOrbInspect> _upgradeConfirmationPanelInspect;
};

// The scroll beside the drawn orb: pressing it shows more.
class ScrollButton : public Component {
    FIELDS(ScrollButton, Component, orbInfoWidget)

public:
    Ref<OrbInfoWidget> orbInfoWidget;
    void PointerPressed(const PointerEvent&) override { orbInfoWidget->ShowLargeOrbPreview(); }
};
