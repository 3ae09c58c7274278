#include "game/enemies/bosses/CoreBackgroundController.h"

#include "engine/motion/ParticleSystem.h"
#include "game/enemies/bosses/RozereRoDiredBoss.h"

REGISTER(CoreBackgroundController);

void CoreBackgroundController::Enabled() {
    Listen(RozereRoDiredBoss::OnRozereRoDiredPhaseTransitionStarted, &CoreBackgroundController::OnPhase2Transition);
}

void CoreBackgroundController::OnPhase2Transition() {
    backgroundCrystals->SetActive(false);
    for (const auto& particles : object->GetAllInChildren<ParticleSystem>()) particles->object->SetActive(false);
    blobsParent->SetActive(true);
}
