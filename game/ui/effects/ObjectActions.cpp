#include "game/ui/effects/ObjectActions.h"

REGISTER(DestroyAfterSeconds, ObjectDestroyer, DestroyObjectsWithTag, ObjectEnabler);

Routine DestroyAfterSeconds::Wait() {
    co_await Seconds{seconds};
    object->Destroy();
}

void DestroyObjectsWithTag::Started() {
    if (tagToDestroy.empty()) return; // or every object without a tag would be destroyed
    for (auto& found : World::FindAllByTag(tagToDestroy)) found->Destroy();
}
