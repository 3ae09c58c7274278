#include "engine/interface/EventSystem.h"
#include "engine/interface/Selectable.h"
#include "game/battle/BattleController.h"
#include "game/input/ControllerInputManager.h"
#include "game/map/MapDataBattle.h"
#include "game/map/MapDataScenario.h"
#include "game/ui/common/PauseMenu.h"
#include "game/ui/hud/InventoryViewController.h"
#include "tests/game/rooms/RoomGame.h"

namespace {

using Scene = KobbinSceneLoader::Scene;

class Devices : public RoomGame {
protected:
    ~Devices() override { ControllerInputManager::SetprimaryInputType(InputType::Mouse); }
    static bool CanGoOn() {
        auto events = EventSystem::Current();
        Ref selected = events->Selection();
        auto button = selected ? selected->Get<Selectable>() : nullptr;
        return button && button->IsUsable();
    }
};

// Who looks at the deck or pauses with the mouse may go on with keys.
TEST_F(Devices, KeysFindTheWayBackAfterThePointer) {
    struct {
        Scene room;
        const char* data;
        std::function<void()> prepare;
    } rooms[] = {{Scene::TEXT_SCENARIO, "event_spring", [] {}},
                 {Scene::SHOP_SCENARIO, "forest_shop", [] {}},
                 {Scene::BATTLE, "forest_easy_1",
                  [this] {
                      World::FindByTag("GameController")->Get<BattleController>()->TriggerVictory();
                      Pass(3);
                  }},
                 {Scene::PEG_MINIGAME, "mini_orbs", [this] { Drop(0); }}};
    for (auto& [room, data, prepare] : rooms) {
        SCOPED_TRACE(data);
        ControllerInputManager::SetprimaryInputType(InputType::Mouse);
        Enter(room, Content::Get<MapData>(data), 4);
        prepare();
        auto deck = World::Find<InventoryViewController>();
        deck->DeckButtonPressed();
        Pass(0.1f);
        deck->HideInventory();
        World::Find<PauseMenu>()->Pause();
        Pass(0.1f);
        ControllerInputManager::SetprimaryInputType(InputType::Keyboard);
        Pass(0.1f);
        World::Find<PauseMenu>()->Resume();
        Pass(0.1f);
        EXPECT_TRUE(CanGoOn());
    }
}

TEST_F(Devices, ADoubleClickThatResumesDoesntShoot) {
    Enter(Scene::BATTLE, Content::Get<MapData>("forest_easy_1"), 4);
    ASSERT_TRUE(Until([] { return !Orbs().empty() && Orbs().front()->IsAiming(); }));
    auto clickBoard = [this] {
        InputSource::FeedMouseMove({960, 700});
        for (bool down : {true, false}) {
            InputSource::FeedMouseButton(InputSource::MouseButton::Left, down);
            Pass(0.05f);
        }
    };
    World::Find<PauseMenu>()->Pause();
    Pass(0.5f);
    World::Find<PauseMenu>()->ResumeViaButton();
    Pass(0.1f);
    clickBoard();
    EXPECT_TRUE(Orbs().front()->IsAiming());
    Pass(0.3f);
    clickBoard();
    EXPECT_TRUE(Orbs().front()->IsFiring());
}

}
