#include "game/rooms/EventScenery.h"

#include "engine/interface/Graphic.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/view/SpriteRenderer.h"
#include "game/map/MapController.h"
#include "game/relics/ChallengeManager.h"
#include "game/rooms/DialogueAssetInteractions.h"
#include "game/rooms/DialogueSystemScenario.h"

REGISTER(ScenarioFleeOnEnd, UpdateAnimatorFromScenarioEvent, ChangeDoodadWhenChallengeActive, PegBoardCurtain);

using Kind = AnimatorController::Kind;

void ScenarioFleeOnEnd::Enabled() { Listen(DialogueAssetInteractions::OnScenarioEnded, &ScenarioFleeOnEnd::Flee); }

void ScenarioFleeOnEnd::Flee() {
    auto animator = Get<Animator>();
    if (animator && animator->HasParameter(_moveAnimName, Kind::Bool)) animator->SetBool(_moveAnimName, true);
    if (auto picture = Get<SpriteRenderer>()) picture->flipX = !picture->flipX;
    float seconds = std::abs(object->Position().x - fleeTargetX) / MoveSpeed;
    Tween::MoveX(object, fleeTargetX, seconds).SetEase(Ease::InOutSine);
}

void UpdateAnimatorFromScenarioEvent::Enabled() {
    Listen(DialogueSystemScenario::OnOrbAccepted, &UpdateAnimatorFromScenarioEvent::OrbAccepted);
}

void UpdateAnimatorFromScenarioEvent::OrbAccepted() {
    auto animator = Get<Animator>();
    if (animator && animator->HasParameter(Accepted, Kind::Trigger)) animator->SetTrigger(Accepted);
}

void ChangeDoodadWhenChallengeActive::Started() {
    if (!ChallengeManager::Instance().AttemptCheckChallenge(ChallengeEffect::HP_TO_PURCHASE)) return;
    if (auto animator = Get<Animator>()) animator->SetEnabled(false);
    Get<SpriteRenderer>()->sprite = toReplace;
}

void PegBoardCurtain::Created() {
    auto& map = MapController::instance;
    if (!map || map->Act != 4) return;
    for (auto& image : images) image->color = coreBackgroundColor;
}
