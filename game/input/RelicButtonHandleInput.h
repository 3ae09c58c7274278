#pragma once

#include "game/ui/hud/ExplainedIcon.h"

// On a button of a relic choice.
class RelicButtonHandleInput : public ExplainedButton {
    FIELDS(RelicButtonHandleInput, ExplainedButton)

protected:
    void ShowTooltip(bool followPointer) override;
};
