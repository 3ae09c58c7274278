#include "game/relics/DynamicRiredavurParams.h"

#include "engine/text/Localize.h"
#include "game/relics/RiredavurManager.h"

REGISTER(DynamicRiredavurParams);

void DynamicRiredavurParams::Created() { _paramsMan = Get<LocalizationParams>(); }

// What was hidden has missed every change.
void DynamicRiredavurParams::Enabled() {
    Listen(RiredavurManager::RiredavurLevelChanged, &DynamicRiredavurParams::UpdateParameters);
    UpdateParameters();
}

void DynamicRiredavurParams::UpdateParameters() {
    auto difficulty = Difficulty();
    bool weakBombs = difficulty->DecreasedBombDamage();
    _paramsMan->Set("CRUC_BOMB_DMG", weakBombs ? "40" : "50");
    _paramsMan->Set("CRUC_RIGGED_DMG", weakBombs ? "150" : "200");
    _paramsMan->Set("CRUC_RIGGED_SELF_DMG", difficulty->IncreasedRiggedDamage() ? "5" : "3");
}
