#include "game/enemies/bosses/Act4BossPegBoardFrameManager.h"

REGISTER(Act4BossPegBoardFrameManager);

void Act4BossPegBoardFrameManager::Enabled() {
    Super::Enabled();
    lostBallYThresholdPos = CORE_LOST_BALL_Y;
}

void Act4BossPegBoardFrameManager::ShowPlunger(bool shown) {
    _plungerWall->SetActive(shown);
    _leftWall->SetActive(!shown);
}
