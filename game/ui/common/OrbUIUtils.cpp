#include "game/ui/common/OrbUIUtils.h"

#include "engine/graphics/Sprite.h"
#include "engine/view/SpriteRenderer.h"

OrbUIUtils::OrbVisuals OrbUIUtils::GetOrbVisuals(const Ref<Object>& orb) {
    auto picture = orb->GetInChildren<SpriteRenderer>(true);
    return {picture->sprite, picture->object->LocalScale().x, picture->color,
            GetSpritePivotPointRelative(*picture->sprite)};
}

Vec2 OrbUIUtils::GetSpritePivotPointRelative(const Sprite& sprite) { return sprite.pivot; }
