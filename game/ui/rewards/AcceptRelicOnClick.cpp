#include "game/ui/rewards/AcceptRelicOnClick.h"

#include "game/relics/RelicManager.h"
#include "game/ui/hud/RelicIcon.h"

REGISTER(AcceptRelicOnClick);

void AcceptRelicOnClick::AddRelic() { Relics()->AddRelic(Get<RelicIcon>()->relic); }
