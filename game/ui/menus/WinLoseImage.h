#pragma once

#include "engine/Engine.h"

// The picture of a run's end: the hero who made it, or the place that was too much.
class WinLoseImage : public Component {
    FIELDS(WinLoseImage, Component, winScreen, coreWinScreen, classImages, loseScreenForest, loseScreenCastle,
           loseScreenMines, loseScreenCore)

public:
    Ref<Object> winScreen, coreWinScreen;
    std::vector<Ref<Object>> classImages; // on the win screen, by class
    Ref<Object> loseScreenForest, loseScreenCastle, loseScreenMines, loseScreenCore;

    void Enabled() override;

private:
    void Show(const Ref<Object>& chosen); // none: it stays as the scene has it
    void ShowHero();
    Ref<Object> LoseScreen() const; // none where it isn't known on which map the run ended
};
