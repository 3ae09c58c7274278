#include "game/ui/effects/ObjectActions.h"

REGISTER(DestroyAfterSeconds, ObjectDestroyer, DestroyObjectsWithTag, ObjectEnabler);

Routine DestroyAfterSeconds::Wait() {
    co_await Seconds{seconds};
    object->Destroy();
}

void DestroyObjectsWithTag::Started() {
    for (auto& found : World::FindAllByTag(tagToDestroy)) found->Destroy();
}
