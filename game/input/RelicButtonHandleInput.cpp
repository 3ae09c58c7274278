#include "game/input/RelicButtonHandleInput.h"

#include "engine/interface/EventSystem.h"
#include "game/input/Selecting.h"
#include "game/relics/Relic.h"
#include "game/ui/hud/RelicIcon.h"
#include "game/ui/hud/TooltipManager.h"

REGISTER(RelicButtonHandleInput);

void RelicButtonHandleInput::StartFixAlignmentRoutine() { StartRoutine(FixAlignment()); }

Routine RelicButtonHandleInput::FixAlignment() {
    co_await EndOfFrame();
    if (IsSelected(*object)) Highlight(_hovering);
}

void RelicButtonHandleInput::PointerEntered(const PointerEvent&) {
    Highlight(true);
    _hovering = true;
}

void RelicButtonHandleInput::PointerLeft(const PointerEvent&) {
    Unhighlight();
    _hovering = false;
}

void RelicButtonHandleInput::Highlight(bool followPointer) {
    _highlighted = true;
    Ref icon = object->GetInChildren<RelicIcon>();
    if (icon)
        _relic = icon->relic;
    else
        Log::Warning("RelicIcon not found in children of object: " + object->name +
                     " with applied script RelicButtonHandleInput");
    if (selectionArrow) {
        Vec3 place = selectionArrow->object->Position();
        selectionArrow->object->SetPosition({object->Position().x, place.y, place.z});
        selectionArrow->object->SetActive(true);
    }
    if (Ref tooltips = TooltipManager::Instance(); tooltips && icon && _relic)
        tooltips->ShowTooltipRelic(_relic, icon->object->Position(), icon->tooltipAnchor, followPointer);
    if (auto events = EventSystem::Current(); events && events->Selection()) events->Select(object);
}

void RelicButtonHandleInput::Unhighlight() {
    if (!std::exchange(_highlighted, false)) return;
    if (TooltipManager::Instance()) TooltipManager::Instance()->HideTooltip();
    if (selectionArrow) selectionArrow->object->SetActive(false);
}
