#include "game/ui/common/OrbUIUtils.h"

#include "engine/graphics/Sprite.h"
#include "engine/view/SpriteRenderer.h"
#include "game/attacks/Attack.h"
#include "game/orb/PachinkoBall.h"

OrbUIUtils::OrbVisuals OrbUIUtils::GetOrbVisuals(const Ref<Object>& orb) {
    auto ball = orb->Get<PachinkoBall>();
    if (ball && ball->picture) return {ball->picture, 1, Color(), GetSpritePivotPointRelative(*ball->picture)};
    auto shown = orb->GetInChildren<SpriteRenderer>(true);
    return {shown->sprite, shown->object->LocalScale().x, shown->color, GetSpritePivotPointRelative(*shown->sprite)};
}

std::string OrbUIUtils::PictureInText(const Ref<Object>& orb) {
    return "<sprite name=\"" + GetOrbVisuals(orb).sprite->name + "\">\u00a0"; // where no line breaks
}

Vec2 OrbUIUtils::GetSpritePivotPointRelative(const Sprite& sprite) { return sprite.pivot; }

void OrbUIUtils::PrepareToShow(const Ref<Attack>& attack) { attack->SoftInit(true); }
