#pragma once

#include "engine/Engine.h"
#include "game/run/KobbinSceneLoader.h"

class Bomb;
class PachinkoBall;
class PredictionManager;
class SlotManager;

// The shot that leads on from a room without a battle, over a small board of its own.
class NavOnlyController : public Component {
    FIELDS(NavOnlyController, Component, isTreasureScene, _navigationOrb, _ballStartTransform, _leftSlotManager,
           _rightSlotManager, _centreSlotManager, _fadeTime)

public:
    static inline Event<> NavigationTriggered; // an orb has reached a way on, after battles too
    static inline Event<> NavigationStarted;
    static inline Event<> NavigationReset; // a lost orb was replaced

    bool isTreasureScene = false;
    std::optional<std::vector<Ref<Bomb>>> _bombs; // of a treasure's board: with all of them gone there is a bonus

    void Initialize() { CreateOrb({}); }
    void CreateOrb(Vec2 prevAim);
    void SetUpTreasureBombs(std::vector<Ref<Bomb>> bombs) { _bombs = std::move(bombs); }
    void PrepareForNavigation();
    void LoadSelectedScene();
    static void ReturnToMap(); // not after a death: it would save the run that has just ended
    void FadeAndLoad(KobbinSceneLoader::Scene selectedScene, float fadeTime);

    void Enabled() override;

private:
    void ArmOrb();
    void ConfigureSlots();
    void HandleOrbDestroyed(Ref<PachinkoBall> orb);
    Routine ReplaceLostOrb(Vec2 aim);
    void HandleSlotReached(int index, Ref<PachinkoBall> orb);

    Ref<Object> _navigationOrb; // template
    Ref<Object> _ballStartTransform;
    Ref<SlotManager> _leftSlotManager, _rightSlotManager, _centreSlotManager;
    float _fadeTime = 0.65f;
    Ref<Object> _ball;
    bool _navStarted = false; // a slot was reached
    KobbinSceneLoader::Scene _selectedScene{};
    Ref<PredictionManager> _predictionManager;
    int _remainingPachinkoBalls = 0;
};
