#pragma once

#include "game/orb/OrbBehaviour.h"
#include "game/orb/PachinkoBall.h"
#include "game/orb/VezudorivType.h"

class VezudorivAttack;

// An orb assembled from up to five parts, each with a power of its own.
class VezudorivParent : public PachinkoBall {
    FIELDS(VezudorivParent, PachinkoBall, baseFrame, redSprite, greenSprite, yellowSprite, whiteSprite, pinkSprite,
           vezudorivComponents)

public:
    VezudorivType vezudorivComponents = VezudorivType::NONE; // the parts that it has

    const Sprite* sprite() override { return BuildSprite(vezudorivComponents); }
    void Init(Ref<RelicManager> relicManager, Ref<DeckManager> deckManager, Vec2 previousAimDir,
              Ref<PredictionManager> predictionManager,
              Ref<PlayerStatusEffectController> playerStatusEffectController) override;
    const Sprite* BuildSprite(VezudorivType parts);
    bool TryApplyComponent(VezudorivType type); // false when it has that one
    void OnValidate() override;

private:
    const Sprite *baseFrame = nullptr, *redSprite = nullptr, *greenSprite = nullptr, *yellowSprite = nullptr,
                 *whiteSprite = nullptr, *pinkSprite = nullptr;
    Ref<VezudorivAttack> _attack;
};

// One part, as an orb that can be gained.
class VezudorivComponent : public OrbBehaviour {
    FIELDS(VezudorivComponent, OrbBehaviour, type)

public:
    static constexpr int VEZUDORIV_NORMAL_DMG = 4, VEZUDORIV_CRIT_DMG = 8, SLIME_X_PEGS_HIT = 4, BUFF_AMOUNT = 3,
                         FULLY_FORMED_DMG = 2, FULLY_FORMED_CRIT = 4;
    VezudorivType type = VezudorivType::NONE;

    static VezudorivType GetTypeForIndex(int index);
    static int GetIndexForType(VezudorivType type);
    static void PublishOn(const Object& orb);
    void OnValidate() override { PublishOn(*object); }
};
