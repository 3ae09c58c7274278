#pragma once

#include "engine/Engine.h"
#include "game/ui/common/OrbUIUtils.h"

class Attack;
class Relic;

// What a slot of a minigame's board gives.
class Reward {
public:
    virtual ~Reward() = default;
    virtual void Grant() const = 0;
    virtual const Sprite* GetSprite() const = 0;
    virtual Color GetSpriteColor() const { return {}; }
    virtual Vec3 GetSpriteLocalScale() const { return {1, 1, 1}; }
    virtual void DrawTooltip(Vec3 position) const = 0; // beside that place of the world
    void DisableTooltip() const;

protected:
    static constexpr Vec3 AboveSlot{-1, 8.8f, 0}; // where the tooltip begins, so that it covers no prize
};

class OrbReward : public Reward {
public:
    explicit OrbReward(Ref<Object> orbTemplate);

    const Ref<Object> Orb;
    void Grant() const override;
    const Sprite* GetSprite() const override { return _visuals.sprite; }
    Color GetSpriteColor() const override { return _visuals.color; }
    Vec3 GetSpriteLocalScale() const override { return {_visuals.scale, _visuals.scale, 1}; }
    void DrawTooltip(Vec3 position) const override;

private:
    Ref<Attack> _attack;
    OrbUIUtils::OrbVisuals _visuals;
};

class RelicReward : public Reward {
public:
    using RelicTooltipWorldPos = Event<Ref<::Relic>, Vec2, Vec2>;
    using HideRelicTooltip = Event<bool>;
    static inline RelicTooltipWorldPos ShowTooltipWorldPos; // the relic, its place, the tooltip's anchor
    static inline HideRelicTooltip HideTooltip;

    explicit RelicReward(Ref<::Relic> relic) : Relic(std::move(relic)) {}

    const Ref<::Relic> Relic;
    void Grant() const override;
    const Sprite* GetSprite() const override;
    void DrawTooltip(Vec3 position) const override;
};
