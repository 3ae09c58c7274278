#include "tests/game/ui/MenuGame.h"

#include "engine/input/InputSource.h"
#include "engine/interface/Selectable.h"
#include "game/foundation/PersistentPlayerData.h"
#include "game/foundation/StaticGameData.h"
#include "game/platform/AchievementManager.h"
#include "game/ui/common/PauseMenu.h"

#include <filesystem>

MenuGame::MenuGame() {
    std::string folder = std::filesystem::temp_directory_path() / "kobbin-menu-XXXXXX";
    StartOptions options;
    options.headless = true;
    options.dataFolder = _folder = mkdtemp(folder.data());
    _app = std::make_unique<App>(options);
    for (int i = 0; i < 1200 && World::ActiveScene().name != "MainMenu"; i++) _app->Frame();
    Frames(90); // until the curtain is up
}

MenuGame::~MenuGame() {
    _app = nullptr;
    InputSource::Reset();
    PauseMenu::Paused = false;
    Time::SetScale(1);
    DataSerializer::Forget();
    PersistentPlayerData::Forget();
    StaticGameData::Reset();
    AchievementManager::AchievementsOn = true;
    std::filesystem::remove_all(_folder);
}

void MenuGame::Frames(int count) {
    while (count-- > 0) _app->Frame();
}

void MenuGame::FramesUntil(const std::function<bool()>& reached) {
    for (int i = 0; i < 600 && !reached(); i++) Frames(1);
    ASSERT_TRUE(reached());
}

void MenuGame::Click(const char* path) {
    auto button = Find(path)->Get<Button>();
    FramesUntil([&] { return button->ActiveAndEnabled() && button->IsUsable(); });
    button->Click();
}

Ref<Object> MenuGame::Find(const char* path) { return World::FindByName("Interface")->Child(path); }
