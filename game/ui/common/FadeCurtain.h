#pragma once

#include "engine/Engine.h"
#include "game/run/KobbinSceneLoader.h"

class Image;

// A black picture over the whole screen that covers a cut.
class FadeCurtain : public Component {
    FIELDS(FadeCurtain, Component, _fadeImg)
    OPERATIONS(&FadeCurtain::FadeInAndLoadRunSummary)

public:
    void SetBlack();
    void FadeIn(float targetAlpha);
    void FadeOut();
    void FadeInThenOut(float targetAlpha, float length, bool useUnscaledTime);
    void FadeOutAndDisableObj(float length, bool useUnscaledTime);
    void DisableImage();
    void FadeInAndLoadScene(KobbinSceneLoader::Scene scene);
    void FadeInAndLoadRunSummary(); // which ends the run, unless it can go on to the core

    void Enabled() override;

private:
    Ref<Image> _fadeImg;   // its own object's when none
    bool _leaving = false; // a second press changes nothing
};

// Hides something while the game is paused or the deck or the map is looked at.
class GameBlockingWindowHide : public Component {
    FIELDS(GameBlockingWindowHide, Component, toControl, altControl)

public:
    Ref<Object> toControl;
    Ref<Component> altControl;
    void ToggleActive(bool);
    void Enabled() override;
};
