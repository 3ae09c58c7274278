#include "game/ui/menus/Act4WinCutsceneController.h"

#include "game/audio/BGMController.h"
#include "game/ui/common/FadeCurtain.h"

REGISTER(Act4WinCutsceneController);

void Act4WinCutsceneController::Created() {
    _skips = skipButton->Get<Button>()->onClick.Add([this] { SkipCutscene(); });
}

void Act4WinCutsceneController::Started() {
    if (auto& music = BGMController::instance) music->ClearAfterJingleQueue();
    StartRoutine(PlaySlideshow());
}

void Act4WinCutsceneController::PlayMusic(const SoundClip* clip) const {
    auto& music = BGMController::instance;
    if (!music) return;
    music->ForceStopOneTimeJingle(false);
    music->PlayOneTimeJingle(clip);
}

void Act4WinCutsceneController::PlayCreditsMusic() {
    if (!std::exchange(_creditsMusicPlaying, true)) PlayMusic(creditsMusic);
}

Routine Act4WinCutsceneController::PlaySlideshow() {
    constexpr size_t MusicFrom = 1, CreditsMusicFrom = 7;
    _playing = true;
    for (size_t i = 0; i < pictureSequence.size(); i++) {
        background->sprite = pictureSequence[i];
        co_await RealSeconds{customFadeTimeAfterPicture[i > 0 ? i - 1 : 0] / 2}; // the curtain opens
        if (!_playing) co_return;
        co_await RealSeconds{customTimePerPicture[i]};
        if (!_playing) co_return;
        if (i + 1 == pictureSequence.size()) break;
        if (i == MusicFrom) PlayMusic(cutsceneMusic);
        if (i == CreditsMusicFrom) PlayCreditsMusic();
        float closing = customFadeTimeAfterPicture[i] / 2;
        fadeCurtain->FadeInThenOut(1, closing, true);
        co_await RealSeconds{closing};
        if (!_playing) co_return;
    }
    EndCutscene();
}

void Act4WinCutsceneController::SkipCutscene() {
    PlayCreditsMusic();
    EndCutscene();
}

void Act4WinCutsceneController::EndCutscene() {
    if (!std::exchange(_playing, false)) return;
    _skips.End();
    skipButton->SetActive(false);
    OnCutsceneFinished();
}
