#pragma once

#include "engine/Engine.h"
#include "engine/interface/Graphic.h"

#include <deque>

class Animator;
class Enemy;
class Label;
class Rectangle;
struct WaveGroup;

// An enemy of a wave and the turn on which it arrives.
struct Spawn {
    int turnNumber = 0;
    Ref<Enemy> enemy; // of the template
};

// One picture of the preview.
class EnemyInfoElement : public Component {
    FIELDS(EnemyInfoElement, Component, _enemyImage)

public:
    void SetEnemy(Ref<Enemy> enemy);

private:
    Ref<Image> _enemyImage;
    Ref<Enemy> _enemy;
};

// A scroll with the enemies that are still to come, in the order of their arrival.
class EnemyInfoManager : public Component {
    FIELDS(EnemyInfoManager, Component, _enemyInfoElementPrefab, _moreUpcomingEnemiesIndicator, _enemyInfoContainer,
           _scrollAnim, _mask, _maskMinHeight, _maskFullHeight, _maskHideTime, _maskDisplayTime, _maxPreviewCount)

public:
    static constexpr const char *RollUp = "RollUp", *RollDown = "RollDown"; // of the scroll's animator

    void Initialize(const std::vector<WaveGroup>& waveGroups);
    void PopSpawn(); // one of them has arrived

    void Enabled() override;

private:
    void RevealScroll();
    void HideScroll(std::function<void()> then);
    void CreateEnemyImages();
    void UpdateMoreUpcomingEnemiesIndicator();
    void FinishPop();
    void UpdatePreviewAndReveal();
    void CreateEnemyInfoElement(const Spawn& spawn);
    void ResizeMask(float height, float seconds, std::function<void()> then);

    Ref<EnemyInfoElement> _enemyInfoElementPrefab;
    Ref<Label> _moreUpcomingEnemiesIndicator;
    Ref<Object> _enemyInfoContainer;
    Ref<Animator> _scrollAnim;
    Ref<Rectangle> _mask;
    float _maskMinHeight = 1.3f, _maskFullHeight = 6.195f;
    float _maskHideTime = 0.25f, _maskDisplayTime = 0.65f;
    int _maxPreviewCount = 10;
    std::vector<Spawn> _upcomingSpawns; // all of the battle's
    std::deque<Ref<EnemyInfoElement>> _enemyInfoElements;
    int _lastEnemyPreviewedIndex = 0;
    int _numToPop = 0; // have arrived since the scroll was last rolled up
};
