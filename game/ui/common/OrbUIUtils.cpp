#include "game/ui/common/OrbUIUtils.h"

#include "engine/graphics/Sprite.h"
#include "engine/view/SpriteRenderer.h"
#include "game/orb/PachinkoBall.h"

OrbUIUtils::OrbVisuals OrbUIUtils::GetOrbVisuals(const Ref<Object>& orb) {
    if (auto ball = orb->Get<PachinkoBall>(); ball && ball->picture)
        return {ball->picture, 1, Color(), GetSpritePivotPointRelative(*ball->picture)};
    auto picture = orb->GetInChildren<SpriteRenderer>(true);
    return {picture->sprite, picture->object->LocalScale().x, picture->color,
            GetSpritePivotPointRelative(*picture->sprite)};
}

Vec2 OrbUIUtils::GetSpritePivotPointRelative(const Sprite& sprite) { return sprite.pivot; }
