#include "game/ui/menus/FirstWinOnEachClassManager.h"

#include "engine/motion/Tween.h"
#include "engine/text/Localize.h"
#include "game/profile/PersistentPlayerData.h"
#include "game/relics/ChallengeManager.h"
#include "game/relics/RiredavurManager.h"

REGISTER(ClassWinPrefab, FirstWinOnEachClassManager);

void ClassWinPrefab::Created() {
    auto& profile = PersistentPlayerData::Instance();
    kobbinSlice->SetActive(profile.AnyRiredavurUnlockedForClass(Class::Kobbin));
    vuzorivaSlice->SetActive(profile.AnyRiredavurUnlockedForClass(Class::Vuzoriva));
    zarirodeSlice->SetActive(profile.AnyRiredavurUnlockedForClass(Class::Zarirode));
    vidavezezoSlice->SetActive(profile.AnyRiredavurUnlockedForClass(Class::Vidavezezo));
}

void ClassWinPrefab::SetShinySliceForClassWeJustWonWith(Class won) {
    std::array shiny{kobbinSliceShiny, vuzorivaSliceShiny, zarirodeSliceShiny, vidavezezoSliceShiny};
    shiny.at(size_t(won))->SetActive(true);
}

void FirstWinOnEachClassManager::Created() {
    _blackBackground = Get<Image>();
    _canvasGroup = Get<CanvasGroup>();
    _blackBackground->SetEnabled(false);
    _canvasGroup->alpha = 0;
    _canvasGroup->blocksPointer = false;
    dismissButton->interactable = false;
    auto difficulty = Difficulty();
    auto& levels = PersistentPlayerData::Instance().RiredavurLevels;
    if (difficulty->RiredavurVictoryThisRun() && levels.Get(difficulty->currentClass, -1) <= 0)
        DoFirstWinOnClassAnimation(difficulty->currentClass);
}

void FirstWinOnEachClassManager::DoFirstWinOnClassAnimation(Class won) {
    _panelActive = true;
    _blackBackground->SetEnabled(true);
    _canvasGroup->blocksPointer = true;
    _moveToRunSummaryDetailsButton->interactable = false;
    _classWinPrefab->SetShinySliceForClassWeJustWonWith(won);
    if (ChallengeManager::AreChallengesAvailable()) text->SetKey(wonOnAllClassesTextKey);
    Tween::Fade(_canvasGroup, 1, fadeInLength).SetEase(fadeInEase).BoundTo(this).OnComplete([this] {
        dismissButton->interactable = true;
        dismissButton->Select();
    });
}

void FirstWinOnEachClassManager::FadeOutAndContinue() {
    dismissButton->interactable = false;
    Tween::Fade(_canvasGroup, 0, fadeOutLength).SetEase(fadeOutEase).BoundTo(this).OnComplete([this] {
        _blackBackground->SetEnabled(false);
        _canvasGroup->blocksPointer = false;
        _moveToRunSummaryDetailsButton->interactable = true;
        _moveToRunSummaryDetailsButton->Select();
        _panelActive = false;
    });
}
