#pragma once

#include "engine/Engine.h"

// Decides what the slots of a minigame stand for.
class PegMinigameChooser : public Component {
    FIELDS(PegMinigameChooser, Component)

public:
    virtual void HandleSlotTriggerActivated(int index) = 0;
    virtual int GetNumberOfSlots() const = 0;
};

class PegMinigameChooserItem : public PegMinigameChooser {
    FIELDS(PegMinigameChooserItem, PegMinigameChooser, NumberOfSlots)

public:
    int NumberOfSlots = 2;
    void HandleSlotTriggerActivated(int) override {}
    int GetNumberOfSlots() const override { return NumberOfSlots; }
};
