#include "game/attacks/EmptyAction.h"

#include "game/attacks/AttackManager.h"

REGISTER(EmptyAction);

void EmptyAction::Fire(Ref<AttackManager> attackManager, const AttackData&) { attackManager->AttackAnimationEnded(); }
