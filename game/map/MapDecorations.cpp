#include "game/map/MapDecorations.h"

#include "engine/view/SpriteMask.h"
#include "engine/view/SpriteRenderer.h"
#include "game/map/MapController.h"
#include "game/relics/RelicManager.h"
#include "game/ui/effects/CameraFollowPoint.h"

REGISTER(AnimatedSpriteMask, HoveringPlatform, ReplaceIconForMinibossMadness, CastleTimeOfDayManager);

void AnimatedSpriteMask::Created() {
    _spriteRenderer = Get<SpriteRenderer>();
    _spriteMask = Get<SpriteMask>();
}

void AnimatedSpriteMask::Frame() { _spriteMask->sprite = _spriteRenderer->sprite; }

void HoveringPlatform::Created() {
    _homeYPosition = object->Position().y;
    occolationSpeed += VisualRandom.Range(-occolationSpeedRandomOffset, occolationSpeedRandomOffset);
    _t = VisualRandom.Range(0.0f, 2 * Pi);
    ShowPhase();
}

void HoveringPlatform::ShowPhase() {
    Vec3 place = object->Position();
    place.y = _homeYPosition + amplitude * (std::sin(_t) - 0.5f);
    object->SetPosition(place);
}

void HoveringPlatform::Frame() {
    if (_bouncing) return;
    if (!mapGoblin)
        if (auto view = object->GetInParents<CameraFollowPoint>()) mapGoblin = view->targetTransform();
    if (!_hasBounced && mapGoblin && IsSteppedOn()) return Bounce();
    _t = std::fmod(_t + Time::Delta() * occolationSpeed, 2 * Pi);
    ShowPhase();
}

bool HoveringPlatform::IsSteppedOn() const {
    constexpr float Feet = 0.5f, Near = 0.05f; // below the goblin's middle
    Vec2 goblin = mapGoblin->Position();
    return std::abs(goblin.y - Feet - (_homeYPosition + radius)) < Near &&
           std::abs(goblin.x - object->Position().x) < halfWidth;
}

void HoveringPlatform::Bounce() {
    _bouncing = _hasBounced = true;
    float lowest = object->Position().y - steppedOnMaxBounceDistance;
    Sequence(this)
        .Append(Tween::MoveY(object, lowest, bounceDownLength).SetEase(Ease::OutCubic))
        .Append(Tween::MoveY(object, _homeYPosition, bounceUpLength).SetEase(Ease::InOutSine))
        .Call([this] {
            _t = 0.5f;
            _bouncing = false;
        });
}

void ReplaceIconForMinibossMadness::Started() {
    if (RelicActive(RelicEffect::ONLY_MINIBOSSES)) Get<SpriteRenderer>()->sprite = newSprite;
}

void CastleTimeOfDayManager::Created() {
    for (auto& renderer : object->GetAllInChildren<SpriteRenderer>(true)) {
        if (renderer->sprite == looks.front().flatWindow) flatWindowRenderers.push_back(renderer);
        if (renderer->sprite == looks.front().angledWindow) angledWindowRenderers.push_back(renderer);
    }
}

void CastleTimeOfDayManager::Enabled() { Listen(MapController::OnMapReturnEvent, &CastleTimeOfDayManager::SetDaytime); }

void CastleTimeOfDayManager::SetDaytime(int index) {
    bool known = index == Number(CastleTimeOfDay::EVENING) || index == Number(CastleTimeOfDay::NIGHT);
    const Look& look = looks.at(known ? size_t(index) : 0);
    naturalLight->SetActive(index != Number(CastleTimeOfDay::NIGHT));
    for (auto& window : flatWindowRenderers) window->sprite = look.flatWindow;
    for (auto& window : angledWindowRenderers) window->sprite = look.angledWindow;
    shadowRenderer->color = look.shadowTint;
    lightRenderer->color = look.lightTint;
}
