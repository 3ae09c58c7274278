#include "game/input/RelicButtonHandleInput.h"

#include "game/ui/hud/RelicIcon.h"
#include "game/ui/hud/TooltipManager.h"

REGISTER(RelicButtonHandleInput);

void RelicButtonHandleInput::ShowTooltip(bool followPointer) {
    auto icon = object->GetInChildren<RelicIcon>();
    if (!icon)
        Log::Warning("RelicIcon not found in children of object: " + object->name +
                     " with applied script RelicButtonHandleInput");
    else if (auto tooltips = TooltipManager::Instance(); tooltips && icon->relic)
        tooltips->ShowTooltipRelic(icon->relic, icon->object->Position(), icon->tooltipAnchor, followPointer);
}
