#pragma once

#include "engine/interface/Canvas.h"
#include "engine/interface/Graphic.h"
#include "game/input/ButtonGraphicMapper.h"

#include <set>
#include <string>

// What the visible pictures of buttons lie on, as "Accept Back ".
inline std::string PadHints() {
    std::set<std::string> names;
    for (auto& hint : World::FindAll<ButtonGraphicMapper>()) {
        Object& shown = *hint->object;
        if (!hint->Get<Image>()->IsEnabled() || !CanvasGroup::Show(shown)) continue;
        names.insert(shown.name == "Hint" ? shown.Parent()->name : shown.name);
    }
    std::string all;
    for (auto& name : names) all += name + " ";
    return all;
}
