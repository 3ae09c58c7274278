#include "game/run/SkipWinSceneIfCoreSkipped.h"

#include "engine/view/SpriteRenderer.h"
#include "game/relics/ChallengeManager.h"
#include "game/ui/common/FadeCurtain.h"

REGISTER(SkipWinSceneIfCoreSkipped);

void SkipWinSceneIfCoreSkipped::Created() {
    bool skipped = ChallengeManager::Instance().chosenToSkipCore;
    blackoutPanel->SetEnabled(skipped);
    if (!skipped) return;
    menuButton->SetActive(false);
    StartRoutine(Skip());
}

Routine SkipWinSceneIfCoreSkipped::Skip() {
    co_await NextFrame();
    fadeCurtain->FadeInAndLoadRunSummary();
}
