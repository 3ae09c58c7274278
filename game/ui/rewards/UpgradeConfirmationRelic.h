#pragma once

#include "engine/text/Localize.h"
#include "game/ui/rewards/UpgradeConfirmationBase.h"

class Relic;

class UpgradeConfirmationRelic : public Component {
    FIELDS(UpgradeConfirmationRelic, Component, relicAcceptSfx, relicName, relicDescription)

public:
    const SoundClip* relicAcceptSfx = nullptr;
    Ref<Localize> relicName, relicDescription;

    void Populate(Ref<Relic> relic, int gold);
};
