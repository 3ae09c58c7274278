#include "engine/input/InputSource.h"
#include "engine/interface/Selectable.h"
#include "engine/view/Camera.h"
#include "game/deck/DeckManager.h"
#include "game/foundation/KobbinSceneLoader.h"
#include "game/map/MapController.h"
#include "game/map/MapNode.h"
#include "game/map/MapPreviewOpenClose.h"
#include "game/ui/hud/DeckButton.h"
#include "tests/game/ui/MenuGame.h"

namespace {

using InputSource::PadButton;

// The forest's map as a run shows it.
class OverviewTest : public MenuGame {
protected:
    OverviewTest() {
        Content::Only<DeckManager>()->InstantiateDeck({});
        KobbinSceneLoader::Instance()->LoadScene(KobbinSceneLoader::Scene::FOREST_MAP);
        Reach("ForestMap");
        Frames(60);
    }
    void Reach(const char* scene) {
        FramesUntil([&] { return World::ActiveScene().name == scene; });
    }
    void Press(PadButton button) {
        InputSource::FeedPadButton(0, button, true);
        Frames(2);
        InputSource::FeedPadButton(0, button, false);
        Frames(2);
    }
    void Drag(float way) {
        Vec2 place{900, 500};
        InputSource::FeedTouch(1, InputSource::TouchPhase::Began, place);
        for (int i = 0; i < 20; i++) {
            place.y += way / 20;
            InputSource::FeedTouch(1, InputSource::TouchPhase::Moved, place);
            Frames(1);
        }
        InputSource::FeedTouch(1, InputSource::TouchPhase::Ended, place);
        Frames(60);
    }
    static float Height() { return Camera::Main()->object->Position().y; }
    static Ref<Object> Map() { return MapController::instance->object->Child("Visuals"); }
};

TEST_F(OverviewTest, HoldsTheActUpAndShowsAllOfIt) {
    Press(PadButton::Select); // breaks the first look at the act off
    ASSERT_TRUE(MapPreviewOpenClose::isOpen);
    float top = Height();
    Drag(300);
    EXPECT_LT(Height(), top - 3);
    float dragged = Height();
    InputSource::FeedWheel(-1);
    Frames(30);
    EXPECT_LT(Height(), dragged - 1);
    InputSource::FeedPadAxis(0, InputSource::PadAxis::LeftY, -1);
    Frames(180);
    InputSource::FeedPadAxis(0, InputSource::PadAxis::LeftY, 0);
    Frames(60);
    EXPECT_NEAR(Height(), MapController::instance->bossNode()->object->Position().y + 5, 0.1f);
    Frames(300);
    ASSERT_EQ(World::ActiveScene().name, "ForestMap");

    Press(PadButton::East);
    EXPECT_FALSE(MapPreviewOpenClose::isOpen);
    EXPECT_TRUE(Map()->IsActive());
    Reach("Battle");
}

TEST_F(OverviewTest, OpensInABattleAndLeavesNoTrace) {
    Reach("Battle");
    Frames(60);
    float battle = Height();
    EXPECT_FALSE(Map()->IsActive());
    auto fighter = World::FindByTag("Player");
    World::Find<MapButton>()->Get<Button>()->Click();
    Frames(5);
    EXPECT_TRUE(MapPreviewOpenClose::isOpen && Map()->IsActive());
    EXPECT_EQ(World::FindByTag("Player"), fighter);
    Press(PadButton::Select);
    Frames(10);
    EXPECT_FALSE(MapPreviewOpenClose::isOpen || MapPreviewOpenClose::wasOpenThisFrame || Map()->IsActive());
    EXPECT_EQ(Height(), battle);
}

}
