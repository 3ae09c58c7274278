#include "game/ui/common/PersistentUI.h"

#include "engine/interface/Canvas.h"
#include "game/foundation/ListExtensions.h"

REGISTER(PersistentUI);

void PersistentUI::Created() {
    if (World::FindAllByTag(object->tag).size() > 1) {
        object->Destroy();
        return;
    }
    _canvas = Get<Canvas>();
    World::KeepAcrossScenes(*object);
}

void PersistentUI::Enabled() { Listen(World::OnSceneLoaded, &PersistentUI::SceneLoaded); }

void PersistentUI::SceneLoaded(const std::string& scene, LoadMode) {
    if (Contains(blacklistedScenes, scene))
        object->Destroy();
    else if (_canvas && !_canvas->camera)
        _canvas->camera = Camera::Main();
}
