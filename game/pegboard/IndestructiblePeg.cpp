#include "game/pegboard/IndestructiblePeg.h"

#include "game/orb/PachinkoBall.h"

REGISTER(IndestructiblePeg);

void IndestructiblePeg::Created() {
    Super::Created();
    _feedbacks = Get<FeedbackPlayer>();
}

void IndestructiblePeg::ContactBegan(const Contact& contact) {
    if (contact.own->object == object) DoPegCollision(contact.FindOther<PachinkoBall>(), CollisionType::COLLIDER);
}

void IndestructiblePeg::DoPegCollision(Ref<PachinkoBall> pachinko, CollisionType cType) {
    if (!pachinko || pachinko->IsDummy) return;
    if (cType == CollisionType::COLLIDER) OnPegCollisionHit(pegType, this);
    PegActivated(true, false);
}

void IndestructiblePeg::PegActivated(bool playAudio, bool) {
    if (playAudio) OnPegAudioRequest(PegType::REGULAR);
    if (_feedbacks) _feedbacks->Play();
}

Ref<Object> IndestructiblePeg::ConvertPegToType(PegType) {
    Log::Error("Indestructible peg conversion not allowed!");
    return object;
}
