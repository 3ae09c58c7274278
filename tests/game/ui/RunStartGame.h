#pragma once

#include "game/profile/PersistentPlayerData.h"
#include "game/ui/menus/CharacterSelectController.h"
#include "game/ui/menus/LoadoutManager.h"
#include "game/ui/menus/PlayButton.h"
#include "tests/game/ui/MenuGame.h"

// The screens between the main menu and a new run, where players choose a hero and what they begin with.
class RunStartGame : public MenuGame {
protected:
    static PersistentPlayerData& Profile() { return PersistentPlayerData::Instance(); }
    static Ref<PlayButton> Menu() { return World::Find<PlayButton>(true); }
    static Ref<CharacterSelectController> Classes() { return World::Find<CharacterSelectController>(); }
    static Ref<LoadoutManager> Loadout() { return World::Find<LoadoutManager>(); }
    static Ref<Object> Orb(const char* name) { return Content::Template(name); }

    void OpenClasses() {
        Menu()->MovetoCharacterSelect();
        FramesUntil([] { return Find("Safe/Classes")->IsActive(); });
        Frames(30);
    }
    void OpenLoadout() {
        Loadout()->MoveToLoadoutSelection();
        FramesUntil([] { return Find("Safe/Loadout")->IsActive(); });
        Frames(30);
    }
};
