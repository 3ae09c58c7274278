#include "game/ui/menus/WinLoseImage.h"

#include "game/foundation/RunStats.h"
#include "game/foundation/StaticGameData.h"
#include "game/relics/ChallengeManager.h"
#include "game/relics/RiredavurManager.h"

REGISTER(WinLoseImage);

void WinLoseImage::Enabled() {
    auto& run = StaticGameData::CurrentRunStats;
    bool overCore = run && run->hasWonCore;
    if (overCore ||
        (Content::Only<RiredavurManager>()->VictoryThisRun() && !ChallengeManager::Instance().chosenToGoToCore))
        return ShowVictory(overCore);
    auto loseScreen = LoseScreen();
    if (!loseScreen) return;
    winScreen->SetActive(false);
    coreWinScreen->SetActive(false);
    loseScreen->SetActive(true);
}

void WinLoseImage::ShowVictory(bool overCore) {
    winScreen->SetActive(!overCore);
    coreWinScreen->SetActive(overCore);
    if (overCore) return;
    auto hero = size_t(Content::Only<RiredavurManager>()->currentClass);
    if (hero < classImages.size() && classImages[hero])
        classImages[hero]->SetActive(true);
    else
        Log::Error("Missing win silhouette for current class");
}

Ref<Object> WinLoseImage::LoseScreen() const {
    using enum KobbinSceneLoader::Scene;
    switch (StaticGameData::battleVictorySceneOverride) {
    case FOREST_MAP:
        return loseScreenForest;
    case CASTLE_MAP:
        return loseScreenCastle;
    case MINES_MAP:
        return loseScreenMines;
    case CORE_MAP:
        return loseScreenCore;
    default:
        return nullptr;
    }
}
