#pragma once

#include "game/run/KobbinSceneLoader.h"

// What the menus tell the run start: a new run or the saved one, and which scene opens afterwards.
class LoadMapData : public Asset {
    FIELDS(LoadMapData, Asset, NewGameScene, SceneToLoad, NewGame, ContinueGame)

public:
    KobbinSceneLoader::Scene NewGameScene = KobbinSceneLoader::Scene::FOREST_MAP;
    KobbinSceneLoader::Scene SceneToLoad = KobbinSceneLoader::Scene::FOREST_MAP;
    bool NewGame = false;
    bool ContinueGame = false;
};
