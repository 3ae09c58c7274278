#pragma once

#include "game/audio/VolumeSample.h"
#include "game/settings/ActionButtonTrigger.h"
#include "game/settings/CarouselOptions.h"
#include "game/settings/SettingsManager.h"

class HoverManager;
class ModalPanel;
class PauseMenu;
class Selectable;
class Slider;

// The options: its rows change the settings at once, accepting stores them and cancelling brings the old ones back. A
// screen has the rows that its template gives it.
class OptionsMenu : public Component {
    FIELDS(OptionsMenu, Component, unpauseOnExit, firstSelectable, ControlModeOption, SpeedupControlsOption,
           VsyncOption, SpeedupAmountOption, ScreenModeOption, VignetteIntensity, ControlTypeOption, ResolutionOptions,
           BgmSlider, SfxSlider, BatterySavingMode, AnimateButtonPrompts, UseHardwareCursor,
           InstantLootAndCardDropsOption, ShowRiredavurCompletionOnTooltips, modalPanel, acceptButton, applyButton,
           cancelButton, deleteButton, mappedButtonOverride, deleteButtonSelectable, SpeedupWarning, HoverManager,
           SfxTest, _pauseMenu)
    OPERATIONS(&OptionsMenu::AcceptOptions, &OptionsMenu::ApplyOptions, &OptionsMenu::CancelOptions,
               &OptionsMenu::AskDeleteSaveData, &OptionsMenu::UpdateBGMVol, &OptionsMenu::UpdateSfxVol)

public:
    bool unpauseOnExit = true; // opened from the pause menu
    Ref<Object> firstSelectable;
    Ref<CarouselOptionsBoolean> ControlModeOption, SpeedupControlsOption, VsyncOption, BatterySavingMode,
        UseHardwareCursor, InstantLootAndCardDropsOption, ShowRiredavurCompletionOnTooltips;
    Ref<CarouselOptionsFloat> SpeedupAmountOption;
    Ref<CarouselOptionsInt> ScreenModeOption, VignetteIntensity, ControlTypeOption, AnimateButtonPrompts;
    Ref<Object> ResolutionOptions;
    Ref<Slider> BgmSlider, SfxSlider;
    Ref<ModalPanel> modalPanel;
    Ref<ActionButtonTrigger> acceptButton, applyButton, cancelButton, deleteButton;
    Ref<OverrideButtonMapWhenSelected> mappedButtonOverride;
    Ref<Selectable> deleteButtonSelectable;
    Ref<Object> SpeedupWarning; // seen at speeds that may be too fast
    Ref<::HoverManager> HoverManager;
    const SoundClip* SfxTest = nullptr; // lets the player hear the volume

    void AcceptOptions();
    void ApplyOptions();
    void CancelOptions();
    void AskDeleteSaveData();
    void UpdateBGMVol(float volume);
    void UpdateSfxVol(float volume);
    void SetButtonsActive(bool active);
    static int ScreenModeToDisplayIndex(ScreenMode mode);

    void Enabled() override;
    void Disabled() override;
    void Frame() override;

private:
    template <class Carousel, class Setting>
    void Connect(const Ref<Carousel>& row, Setting SettingsValues::* setting, bool shown = true);
    void ConnectScreenMode();
    void RememberSettings(); // what cancelling brings back
    bool LieInFront() const;
    void Close();
    void ShowSpeedupWarning(float level);
    Routine AfterDeclining();
    Ref<PauseMenu> _pauseMenu;
    VolumeSample _sample;
};
