#include "game/devtools/DebugButtons.h"

#include "engine/platform/Platform.h"
#include "game/battle/BattleController.h"
#include "game/pegboard/Peg.h"
#include "game/save/DataSerializer.h"
#include "game/ui/common/PauseMenu.h"

REGISTER(DebugButtonController, DeleteFIles);

void DebugButtonController::Created() {
    if (!Platform::Options().developmentBuild) return SetEnabled(false);
    if (skipBattleButton) skipBattleButton->SetActive(World::ActiveScene().name == "Battle");
}

void DebugButtonController::DebugButtonClicked() {
    if (!IsEnabled() || ++_numClicked < 3) return;
    bool turned = _numClicked % 2 == 1;
    debugButtons->SetActive(turned);
    regularButtons->SetActive(!turned);
}

void DebugButtonController::SkipBattle() {
    if (!IsEnabled()) return;
    debugButtons->SetActive(false);
    regularButtons->SetActive(true);
    _pauseMenu->Resume();
    World::FindByTag("GameController")->Get<BattleController>()->TriggerVictory();
    for (auto& peg : World::FindAll<Peg>()) peg->object->SetActive(false);
}

void DeleteFIles::DeleteAllFilesManually() {
    Files::Delete(DataSerializer::GetFilePath(DataSerializer::CurrentProfileIndex(), DataSerializer::SaveType::RUN));
}
