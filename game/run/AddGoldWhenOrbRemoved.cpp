#include "game/run/AddGoldWhenOrbRemoved.h"

#include "engine/text/Localize.h"
#include "engine/text/Numbers.h"

REGISTER(AddGoldWhenOrbRemoved);

void AddGoldWhenOrbRemoved::OnValidate() {
    if (auto parameters = Get<LocalizationParams>()) parameters->Set("ADD_GOLD", NumberText(goldToAdd));
}
