#pragma once

#include "game/pegboard/PegBoardFrame.h"

// The frame of the last act's boards. It is higher than others, and one side of it is a launcher.
class Act4BossPegBoardFrameManager : public PegBoardFrame {
    FIELDS(Act4BossPegBoardFrameManager, PegBoardFrame, _plungerWall, _leftWall)

public:
    // As long as a mimic is closed, nothing shows that there will be a battle.
    void LookLikeChestForMimic() { ShowPlunger(false); }
    void OnMimicOpened() { ShowPlunger(true); }

    void Enabled() override;

private:
    void ShowPlunger(bool shown);
    Ref<Object> _plungerWall, _leftWall;
};
