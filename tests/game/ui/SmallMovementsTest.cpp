#include "engine/view/SpriteRenderer.h"
#include "game/ui/effects/AnimationStates.h"
#include "game/ui/effects/KobbinClassAnimationSwitcher.h"
#include "game/ui/effects/OneShotAnimation.h"
#include "game/ui/effects/SpriteEffects.h"

#include <gtest/gtest.h>

namespace {

class SmallMovements : public testing::Test {
protected:
    ~SmallMovements() override {
        World::Reset();
        Content::Open();
    }
    static Ref<Object> Template(const std::string& lines) {
        World::Reset();
        Content::Open({{"test.txt", "asset AnimatorController plain\n"
                                    "asset AnimatorController second\n"
                                    "template Thing\n" +
                                        lines}});
        return Content::Template("Thing");
    }
    static Ref<Object> Make(const std::string& lines) { return Template(lines)->Copy(); }
    static void Play(float seconds) {
        for (; seconds > 0; seconds -= Time::Step) World::Advance(Time::Step);
    }
};

TEST_F(SmallMovements, LegsFollowTheWayDown) {
    auto legs = Make("    ChangeAnimSpeedByVertSpeed\n")->Get<ChangeAnimSpeedByVertSpeed>();
    for (auto [speed, walk] : {std::pair{0.07f, 0.0f}, {-0.07f, 0}, {0.1f, 0.6f}, {-1, -1}, {5, 2}, {-5, -2}})
        EXPECT_EQ(legs->WalkSpeed(speed), walk) << speed;
}

TEST_F(SmallMovements, AClipMayEndWithItsObject) {
    auto vines = Make("    Animator\n    OneShotAnimation\n");
    vines->Get<OneShotAnimation>()->Play();
    std::string told;
    int listening = Log::Listen([&](Log::Level, const std::string& text) { told += text; });
    vines->Destroy();
    Play(0.1f);
    Log::Unlisten(listening);
    EXPECT_EQ(told, "");
}

TEST_F(SmallMovements, OnlyKobbinHasSkins) {
    auto looks = Template("    KobbinClassAnimationSwitcher\n"
                          "        grumkinBaseSprite slime_boss\n"
                          "        KobbinSkins plain second plain\n"
                          "        looks\n"
                          "            - class_kobbin plain\n"
                          "            - class_vuzoriva plain\n")
                     ->Get<KobbinClassAnimationSwitcher>();
    struct {
        Class who;
        int skin;
        const char *sprite, *controller;
    } cases[] = {{Class::Kobbin, 0, "class_kobbin", "plain"},
                 {Class::Kobbin, 4, "slime_boss", "second"},
                 {Class::Kobbin, 5, "class_kobbin", "plain"},
                 {Class::Vuzoriva, 4, "class_vuzoriva", "plain"}};
    for (auto& test : cases) {
        auto look = looks->LookOf(test.who, test.skin);
        EXPECT_EQ(look.sprite->name, test.sprite);
        EXPECT_EQ(look.controller->name, test.controller);
    }
}

TEST_F(SmallMovements, SpritesRiseInSteps) {
    for (int seed = 0; seed < 10; seed++) {
        VisualRandom.Seed(seed);
        auto sky = Make("    RandomVerticalMovement\n"
                        "        startY 1\n"
                        "        endY 7\n"
                        "        maxNumberOfTweensPerSequence 9\n"
                        "        chanceOfStretch 0.3\n"
                        "        sprites @Mote\n"
                        "    child Mote\n"
                        "        SpriteRenderer\n");
        auto mote = sky->Child("Mote");
        Play(2.1f);
        float last = 1;
        for (int i = 0; i < 28; i++) {
            Play(1);
            EXPECT_GE(mote->Position().y, last - 1e-3f);
            last = mote->Position().y;
        }
        EXPECT_NEAR(last, 7, 1e-3f);
        EXPECT_NEAR(mote->Scale().y, 1, 1e-3f);
    }
}

TEST_F(SmallMovements, AGroupFadesAndGoes) {
    auto group = Make("    FadeInOut\n"
                      "        FadeTime 0.5\n"
                      "    child Part\n"
                      "        SpriteRenderer\n");
    auto part = group->GetInChildren<SpriteRenderer>();
    EXPECT_EQ(part->color.a, 0);
    Play(0.6f);
    EXPECT_EQ(part->color.a, 1);
    group->Get<FadeInOut>()->FadeOut(true);
    Play(0.4f);
    EXPECT_TRUE(group->IsActive());
    Play(0.2f);
    EXPECT_FALSE(group->IsActive());
}

}
