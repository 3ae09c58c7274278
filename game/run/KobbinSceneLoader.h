#pragma once

#include "engine/Engine.h"

class CanvasGroup;
class Image;

// The only way from one scene to the next: behind a panel that fades in and out, with the pause menu closed.
class KobbinSceneLoader : public Component {
    FIELDS(KobbinSceneLoader, Component, fadePanel, animatingSprite, slider, logger, rc)

public:
    // Saved games hold these numbers.
    NESTED_ENUM(Scene, NONE = 0, MAIN_MENU = 1, POST_MAIN_MENU = 2, FOREST_MAP = 3, FOREST_WIN = 4, CASTLE_MAP = 5,
                CASTLE_WIN = 6, MINES_MAP = 7, MINES_WIN = 8, BATTLE = 9, TEXT_SCENARIO = 10, TREASURE = 11,
                PEG_MINIGAME = 12, SHOP_SCENARIO = 13, RUN_SUMMARY = 14, PRE_MAIN_MENU = 15, LOGIN_MENU = 16,
                CORE_MAP = 17, CORE_WIN = 18)

    Ref<Image> fadePanel;        // covers the screen
    Ref<Object> animatingSprite; // seen while loading
    Ref<Object> slider, logger;  // of the boot screen: gone once the first scene is there
    Ref<CanvasGroup> rc;         // keeps the pointer from what lies behind the boot screen

    static Ref<KobbinSceneLoader> Instance();
    void LoadScene(Scene scene, LoadMode mode = LoadMode::Single, bool queueScene = false, float fadeDuration = 0.5f);
    static std::string SceneToString(Scene scene);
    Scene GetCurrentScene() const { return m_CurScene; }
    bool isLoading() const { return _isLoading; }
    void HideLoadingScreen();

    void Enabled() override;
    void Frame() override;

private:
    Routine Load(std::string name, LoadMode mode);
    bool _isLoading = false, _isSceneQueued = false;
    Scene _queuedScene = Scene::NONE, m_CurScene = Scene::LOGIN_MENU;
    static inline Ref<KobbinSceneLoader> _instance;
};
