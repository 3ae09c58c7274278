#pragma once

#include "game/orb/OrbBehaviour.h"
#include "game/orb/VezudorivType.h"

// One part, as an orb that can be gained.
class VezudorivComponent : public OrbBehaviour {
    FIELDS(VezudorivComponent, OrbBehaviour, type)

public:
    static constexpr int VEZUDORIV_NORMAL_DMG = 4, VEZUDORIV_CRIT_DMG = 8, SLIME_X_PEGS_HIT = 4, BUFF_AMOUNT = 3,
                         FULLY_FORMED_DMG = 2, FULLY_FORMED_CRIT = 4;
    VezudorivType type = VezudorivType::NONE;

    static VezudorivType GetTypeForIndex(int index);
    static int GetIndexForType(VezudorivType type);
    static void PublishOn(const Object& orb); // the powers of all parts
    void OnValidate() override { PublishOn(*object); }
};
