#pragma once

#include "engine/Engine.h"

class SpriteMask;
class SpriteRenderer;

// What gives life to the scenery of maps.

class AnimatedSpriteMask : public Component { // cuts out what its object shows at the moment
    FIELDS(AnimatedSpriteMask, Component)

public:
    void Created() override;
    void Frame() override;

private:
    Ref<SpriteRenderer> _spriteRenderer;
    Ref<SpriteMask> _spriteMask;
};

// Bobs in the air, and dips once when the goblin steps on it.
class HoveringPlatform : public Component {
    FIELDS(HoveringPlatform, Component, occolationSpeed, occolationSpeedRandomOffset, amplitude, radius, halfWidth,
           steppedOnMaxBounceDistance, bounceDownLength, bounceUpLength, mapGoblin)

public:
    void Created() override;
    void Enabled() override { _hasBounced = false; }
    void Frame() override;

private:
    bool IsSteppedOn() const;
    void Bounce();
    void ShowPhase();

    float occolationSpeed = 2, occolationSpeedRandomOffset = 0.5f; // radians a second
    float amplitude = 0.1f;
    float radius = 0.2f; // from its place up to where one stands on it
    float halfWidth = 1;
    float steppedOnMaxBounceDistance = 1, bounceDownLength = 0.15f, bounceUpLength = 0.25f;
    Ref<Object> mapGoblin;
    float _homeYPosition = 0, _t = 0;
    bool _bouncing = false, _hasBounced = false;
};

// Shows another sprite when a relic turns all nodes into elites.
class ReplaceIconForMinibossMadness : public Component {
    FIELDS(ReplaceIconForMinibossMadness, Component, newSprite)

public:
    const Sprite* newSprite = nullptr;
    void Started() override;
};

// The castle's windows and light, which go with the background of its rooms.
class CastleTimeOfDayManager : public Component {
    FIELDS(CastleTimeOfDayManager, Component, looks, naturalLight, shadowRenderer, lightRenderer)

public:
    NESTED_ENUM(CastleTimeOfDay, DAY = 0, EVENING = 1, NIGHT = 2)
    struct Look {
        RECORD(flatWindow, angledWindow, shadowTint, lightTint)
        const Sprite *flatWindow = nullptr, *angledWindow = nullptr;
        Color shadowTint, lightTint;
    };

    void SetDaytime(int index);
    void Created() override; // finds the windows by how they look at first, by day
    void Enabled() override;

private:
    std::vector<Look> looks; // by time of day
    Ref<Object> naturalLight;
    Ref<SpriteRenderer> shadowRenderer, lightRenderer;
    std::vector<Ref<SpriteRenderer>> flatWindowRenderers, angledWindowRenderers;
};
