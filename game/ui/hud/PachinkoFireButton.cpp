#include "game/ui/hud/PachinkoFireButton.h"

#include "game/battle/BattleController.h"
#include "game/relics/RelicManager.h"

REGISTER(PachinkoFireButton);

void PachinkoFireButton::FireButtonDepressed() {
    if (BattleController::PreBattlePause ||
        (!RelicActive(RelicEffect::AIM_LIMITER) && !RelicActive(RelicEffect::AIM_LIMITER_MULTIBALL)))
        return;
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
