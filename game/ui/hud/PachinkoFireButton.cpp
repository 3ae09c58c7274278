#include "game/ui/hud/PachinkoFireButton.h"

#include "game/battle/BattleController.h"
#include "game/orb/PachinkoBall.h"

REGISTER(PachinkoFireButton);

void PachinkoFireButton::FireButtonDepressed() {
    if (BattleController::PreBattlePause || !PachinkoBall::AimIsLimited()) return;
    _alreadyFired = true;
    OnFireButtonPressed();
}

void PachinkoFireButton::FireButton() {
    if (BattleController::PreBattlePause) return;
    if (!std::exchange(_alreadyFired, false)) OnFireButtonPressed();
}

void PachinkoFireButton::ShowFire(bool fire) {
    fireText->SetActive(fire);
    endShotText->SetActive(!fire);
}
