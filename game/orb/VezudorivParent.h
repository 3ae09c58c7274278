#pragma once

#include "engine/graphics/Pixels.h"
#include "game/orb/PachinkoBall.h"
#include "game/orb/VezudorivType.h"

// An orb assembled from up to five parts, each with a power of its own.
class VezudorivParent : public PachinkoBall {
    FIELDS(VezudorivParent, PachinkoBall, baseFrame, redSprite, greenSprite, yellowSprite, whiteSprite, pinkSprite,
           vezudorivComponents)

public:
    VezudorivType vezudorivComponents = VezudorivType::NONE; // the parts that it has

    const Sprite* sprite() override { return BuildSprite(vezudorivComponents); }
    void Init(Vec2 previousAimDir, Ref<PredictionManager> predictionManager,
              Ref<PlayerStatusEffectController> playerStatusEffectController) override;
    const Sprite* BuildSprite(VezudorivType parts) const;
    static void SetPixelFromTexture(int x, int y, Pixels& target, const Pixels& overlay);
    bool TryApplyComponent(VezudorivType type); // false when it has that one
    void OnValidate() override;

private:
    const Sprite *baseFrame = nullptr, *redSprite = nullptr, *greenSprite = nullptr, *yellowSprite = nullptr,
                 *whiteSprite = nullptr, *pinkSprite = nullptr;
};
