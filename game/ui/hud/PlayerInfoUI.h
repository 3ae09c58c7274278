#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Rectangle.h"

class PauseMenu;
class UpdateSlider;

// The player's gold, the floor and the difficulty. Gold that a shot brings gathers beside the counter until it is over.
class PlayerInfoUI : public Component {
    FIELDS(PlayerInfoUI, Component, goldText, goldChangeText, floorText, riredavurText, mapTitleText, mapTitle,
           addGoldColor, removeGoldColor)

public:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    void GoldAdded(int previous, int change, bool silent);
    void GoldRemoved(int previous, int change, bool silent);
    void AddChange(int change, Color color);
    void Settle();
    void ShowGold(float amount);
    void ShowCurrentGold();
    void BeginChange();
    void HideChange();
    void NodeSelected(std::string map, int floor, int riredavur);
    void MapPreviewToggled(bool open);

    Ref<Label> goldText, goldChangeText, floorText, riredavurText, mapTitleText;
    Ref<Object> mapTitle;
    Color addGoldColor{0, 1, 0, 1}, removeGoldColor{1, 0, 0, 1};
    Tween goldColorChangeTween, goldCounterTween;
    bool goldChangeTriggered = false;
    int currentGoldChange = 0;
    Vec2 _changePlace;
    float _shownGold = 0;
};

// The player's health where there is no battle.
class PlayerScenarioHealthBar : public Component {
    FIELDS(PlayerScenarioHealthBar, Component, healthText)

public:
    void Enabled() override;
    void Started() override;

private:
    void Changed(float value, float previous);
    void Show();
    Ref<Label> healthText;
    Ref<UpdateSlider> _slider;
};

// The button for the game's speed.
class SpeedupIndicator : public Component {
    FIELDS(SpeedupIndicator, Component, SpeedupNotPressed, SpeedupPressed, Text, picture)
    OPERATIONS(&SpeedupIndicator::ToggleSpeedup)

public:
    void ToggleSpeedup();
    void Enabled() override;
    void Started() override;

private:
    void ShowLevel();
    void ShowState();
    const Sprite *SpeedupNotPressed = nullptr, *SpeedupPressed = nullptr;
    Ref<Label> Text;
    Ref<Image> picture;
};

class PauseButton : public Component {
    FIELDS(PauseButton, Component)
    OPERATIONS(&PauseButton::Pause)

public:
    void Pause(); // or resume
};

// Marks where an orb aims, while it does.
class UpdateCrosshair : public Component {
    FIELDS(UpdateCrosshair, Component)

public:
    void Frame() override;
};
