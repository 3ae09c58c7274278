#include "engine/interface/Graphic.h"
#include "game/ui/common/PauseMenu.h"
#include "tests/game/map/IdleMap.h"
#include "tests/game/save/SavedGame.h"

namespace {

class Curtains : public SavedGame {
protected:
    ~Curtains() override { MapController::instance = nullptr; }
    static Ref<Object> Make(const std::string& lines) {
        Content::Open({{"health.txt", Health}, {"room.txt", "template Room\n" + lines}});
        return Content::Template("Room")->Copy();
    }
};

TEST_F(Curtains, OverTheBoardHaveADifferentColorInTheCore) {
    for (int act : {3, 4}) {
        MakeIdleMap(act);
        auto cover = Make("    Image\n"
                          "        color #ff0000\n"
                          "    PegBoardCurtain\n"
                          "        images @:Image\n"
                          "        coreBackgroundColor #0000ff\n");
        EXPECT_EQ(cover->Get<Image>()->color, act == 4 ? Color(0, 0, 1) : Color(1, 0, 0));
    }
}

TEST_F(Curtains, KeepAShopClosedWhileTheyLift) {
    auto room = Make("    ShopScenarioController\n"
                     "        curtain @Curtain:Image\n"
                     "        shopUI @Goods\n"
                     "    child Goods\n"
                     "    child Curtain\n"
                     "        Image\n"
                     "            disabled true\n");
    auto curtain = room->Child("Curtain")->Get<Image>();
    EXPECT_FALSE(room->Child("Goods")->IsActive());
    Play(0.3f);
    EXPECT_TRUE(curtain->IsEnabled() && PauseMenu::PauseBlock);
    EXPECT_TRUE(curtain->color.a > 0 && curtain->color.a < 1);
    Play(0.4f);
    EXPECT_FALSE(curtain->IsEnabled() || PauseMenu::PauseBlock);
}

}
