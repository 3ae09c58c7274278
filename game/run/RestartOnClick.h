#pragma once

#include "game/run/KobbinSceneLoader.h"

class LoadMapData;
class ModalPanel;

// What a button does that leads to a new run, back into the saved one or to another scene.
class RestartOnClick : public Component {
    FIELDS(RestartOnClick, Component, LoadSceneDirect, directScene, additive, fade, fadePanel, fadeTime, LoadMap,
           _modalPanelPrefab, _modalPanel)
    OPERATIONS(&RestartOnClick::ButtonClicked, &RestartOnClick::DeleteSaveAndLoadScene,
               &RestartOnClick::SetUpNewGameOnLoadMapData, &RestartOnClick::LoadNextScene,
               &RestartOnClick::StartNewGameFromGameOverScreen, &RestartOnClick::StartNewGameFromWinScreen)

public:
    using Scene = KobbinSceneLoader::Scene;

    bool LoadSceneDirect = false; // asks nothing and opens the scene below
    Scene directScene = Scene::MAIN_MENU;
    bool additive = false;
    bool fade = false; // behind a panel of its own
    Ref<Image> fadePanel;
    float fadeTime = 0.6f;
    Ref<LoadMapData> LoadMap;

    void ButtonClicked();
    void DeleteSaveAndLoadScene();
    void SetUpNewGameOnLoadMapData();
    void LoadNextScene() { Load(); }
    void StartNewGameFromGameOverScreen();
    void StartNewGameFromWinScreen() { StartNewGameFromGameOverScreen(); }

    void ContinueClicked();
    void ContinueCanceled();
    void StartNewGame();
    void SaveModalCanceled();

    void Created() override;
    void Enabled() override;

private:
    void SetUpNewGame(Scene scene);
    void FadeThen(void (RestartOnClick::*load)());
    void Load();
    void DoLoad();
    void DoLoadGameInit();

    Ref<Object> _modalPanelPrefab;
    Ref<ModalPanel> _modalPanel;
    std::optional<Scene> _savedScene; // of the run that can be continued
};
