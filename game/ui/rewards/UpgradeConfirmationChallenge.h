#pragma once

#include "engine/text/Localize.h"
#include "game/relics/ChallengeEffect.h"
#include "game/ui/rewards/UpgradeConfirmationBase.h"

class UpgradeConfirmationChallenge : public Component {
    FIELDS(UpgradeConfirmationChallenge, Component, challengeAcceptSfx, challengeName, challengeDescription)

public:
    const SoundClip* challengeAcceptSfx = nullptr;
    Ref<Localize> challengeName, challengeDescription;

    void Populate(ChallengeEffect challenge);
};
