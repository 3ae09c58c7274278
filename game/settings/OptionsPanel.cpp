#include "game/settings/OptionsPanel.h"

#include "engine/interface/Selectable.h"
#include "game/settings/SettingsManager.h"

REGISTER(OptionsPanel);

void OptionsPanel::Enabled() {
    auto apply = [] { SettingsManager::Instance()->ApplySettings(); };
    Listen(ApplyButton->onClick, apply);
    Listen(AcceptButton->onClick, apply);
    Listen(CancelButton->onClick, [] { SettingsManager::Instance()->RevertSettings(); });
}
