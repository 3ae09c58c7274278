#include "game/ui/common/FadeCurtain.h"

#include "engine/interface/Graphic.h"
#include "engine/motion/Tween.h"
#include "game/map/MapPreviewOpenClose.h"
#include "game/profile/RunStats.h"
#include "game/relics/ChallengeManager.h"
#include "game/run/StaticGameData.h"
#include "game/save/SaveManager.h"
#include "game/ui/common/PauseMenu.h"
#include "game/ui/hud/InventoryViewController.h"

REGISTER(FadeCurtain, GameBlockingWindowHide);

void FadeCurtain::Enabled() {
    if (!_fadeImg) _fadeImg = Get<Image>();
    _fadeImg->color = {0, 0, 0, 0};
}

void FadeCurtain::SetBlack() { _fadeImg->color.a = 1; }
void FadeCurtain::DisableImage() { _fadeImg->SetEnabled(false); }

void FadeCurtain::FadeIn(float targetAlpha) {
    _fadeImg->SetEnabled(true);
    Tween::Fade(_fadeImg, targetAlpha, 0.5f).From(0.0f);
}

void FadeCurtain::FadeOut() { Tween::Fade(_fadeImg, 0, 0.5f).From(1.0f); }

void FadeCurtain::FadeInThenOut(float targetAlpha, float length, bool useUnscaledTime) {
    if (_leaving) return;
    Tween::KillAllOf(_fadeImg);
    _fadeImg->SetEnabled(true);
    Tween fade = Tween::Fade(_fadeImg, targetAlpha, length).From(0.0f);
    if (useUnscaledTime) fade.RealTime();
    fade.OnComplete([this, length] { FadeOutAndDisableObj(length, false); });
}

void FadeCurtain::FadeOutAndDisableObj(float length, bool useUnscaledTime) {
    Tween::KillAllOf(_fadeImg);
    Tween fade = Tween::Fade(_fadeImg, 0, length);
    if (useUnscaledTime) fade.RealTime();
    fade.OnComplete([this] { DisableImage(); });
}

void FadeCurtain::FadeInAndLoadScene(KobbinSceneLoader::Scene scene) {
    if (std::exchange(_leaving, true)) return;
    Tween::KillAllOf(_fadeImg);
    _fadeImg->SetEnabled(true);
    Tween::Fade(_fadeImg, 1, 0.5f).From(0.0f).OnComplete([scene] { KobbinSceneLoader::Instance()->LoadScene(scene); });
}

void FadeCurtain::FadeInAndLoadRunSummary() {
    auto& run = StaticGameData.CurrentRunStats;
    bool goesOn = ChallengeManager::Instance().IsAct4Unlocked() && !(run && run->hasWonCore);
    if (!goesOn) SaveManager::RequestDelete();
    StaticGameData.dataToLoad = nullptr;
    FadeInAndLoadScene(KobbinSceneLoader::Scene::RUN_SUMMARY);
}

void GameBlockingWindowHide::Enabled() {
    Listen(PauseMenu::OnPauseToggled, &GameBlockingWindowHide::ToggleActive);
    Listen(MapPreviewOpenClose::onMapPreviewToggled, &GameBlockingWindowHide::ToggleActive);
    Listen(InventoryViewController::onInventoryViewToggled, &GameBlockingWindowHide::ToggleActive);
}

void GameBlockingWindowHide::ToggleActive(bool) {
    bool shown = !PauseMenu::Paused && !MapPreviewOpenClose::isOpen && !InventoryViewController::isOpen;
    if (toControl) toControl->SetActive(shown);
    if (altControl) altControl->SetEnabled(shown);
}
