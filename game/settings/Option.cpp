#include "game/settings/Option.h"

REGISTER(Option, ScreenModeOption, BooleanOption, FloatOption, ControlModeOption);

void Option::CheckLength(size_t choices, const std::string& where) const {
    if (choices != locStrings.size()) Log::Error("Uneven length in locstrings and options in " + where);
}

void ScreenModeOption::ApplyOption(int index) {
    SettingsManager::Instance()->ScreenMode = screenModes.at(size_t(index));
}
void ScreenModeOption::Created() { CheckLength(screenModes.size(), "ScreenModeOptions"); }

void FloatOption::Created() { CheckLength(floatValues.size(), "FloatOption " + name); }

void ControlModeOption::ApplyOption(int index) { SettingsManager::Instance()->ClickToAim = index != 0; }
