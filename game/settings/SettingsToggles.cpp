#include "game/settings/SettingsToggles.h"

#include "engine/interface/Toggle.h"

REGISTER(VignetteToggle, VsyncToggle, ClickToAimToggle, SpeedupModeToggle, SpeedupAmountToggle);

void VignetteToggle::Enabled() {
    if (!_toggle) _toggle = Get<Toggle>();
    _toggle->SetSilently(SettingsManager::Instance()->VignetteIntensity == VignetteLevel);
    Listen(_toggle->onChanged, [this](bool on) {
        if (on) SettingsManager::Instance()->VignetteIntensity = VignetteLevel;
    });
}

void VsyncToggle::Enabled() {
    if (!vsyncToggle) vsyncToggle = Get<Toggle>();
    vsyncToggle->SetSilently(SettingsManager::Instance()->Vsync);
}

void VsyncToggle::ToggleVsync() { SettingsManager::Instance()->Vsync = vsyncToggle->IsOn(); }

void ClickToAimToggle::Enabled() {
    if (!_toggle) _toggle = Get<Toggle>();
    _toggle->SetSilently(SettingsManager::Instance()->ClickToAim);
}

void ClickToAimToggle::ToggleClickToAim(bool on) { SettingsManager::Instance()->ClickToAim = on; }

void SpeedupModeToggle::Enabled() {
    Get<::Toggle>()->SetSilently(SettingsManager::Instance()->SpeedupToggle == Toggle);
}

void SpeedupModeToggle::SetSpeedupMode() { SettingsManager::Instance()->SpeedupToggle = Toggle; }

void SpeedupAmountToggle::Enabled() { Get<Toggle>()->SetSilently(SettingsManager::Instance()->SpeedupLevel == Value); }
