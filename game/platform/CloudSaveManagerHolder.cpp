#include "game/platform/CloudSaveManagerHolder.h"

REGISTER(CloudSaveManagerHolder);

void CloudSaveManagerHolder::Enabled() {
    if (_instance && _instance != this) return object->Destroy();
    _instance = this;
    World::KeepAcrossScenes(*object);
}
