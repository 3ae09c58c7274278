/*
 * Checks small visual components by describing an object in template text, letting world time run
 * and reading the object's state back. Most tests follow one path: the text becomes content, a
 * copy of its template is made, Play advances the world, and expectations compare scale, colour,
 * position or activity at chosen moments. World and Content are global and are replaced for each
 * template, so a test can rely only on what it built last. Times in the expectations sit on either
 * side of an effect's turning points, so changing a duration in a component can break them.
 */
#include "engine/interface/Canvas.h"
#include "engine/view/SpriteRenderer.h"
#include "game/ui/common/SmallEffects.h"
#include "game/ui/effects/AnimationStates.h"
#include "game/ui/effects/BattleEffects.h"
#include "game/ui/effects/FloatingText.h"
#include "game/ui/effects/KobbinClassAnimationSwitcher.h"
#include "game/ui/effects/OneShotAnimation.h"
#include "game/ui/effects/SpriteEffects.h"
#include "game/ui/hud/UpdateSlider.h"
#include "tests/CapturedLog.h"

#include <gtest/gtest.h>

namespace {

class SmallMovements : public testing::Test {
protected:
    // The world is emptied before the content is replaced, the same order as in Template, so that
    // no object of the test is left when its content goes.
    ~SmallMovements() override {
        World::Reset();
        Content::Open();
    }
    // The lines are appended directly after "template Thing", so lines indented by four spaces
    // describe Thing, while an unindented "asset ..." line begins a separate entry. Each call
    // resets the world, so objects from an earlier call must not be used afterwards.
    static Ref<Object> Template(const std::string& lines) {
        World::Reset();
        Content::Open({{"test.txt", "asset AnimatorController plain\n"
                                    "asset AnimatorController second\n"
                                    "template Thing\n" +
                                        lines}});
        return Content::Template("Thing");
    }
    static Ref<Object> Make(const std::string& lines) { return Template(lines)->Copy(); }
    // Runs whole steps until the time is used up, so a remainder smaller than a step still costs a
    // full one, and float rounding can add another. Expectations therefore keep some distance from
    // the exact end of an effect.
    static void Play(float seconds) {
        for (; seconds > 0; seconds -= Time::Step) World::Advance(Time::Step);
    }
};

TEST_F(SmallMovements, TheWalkingAnimationFollowsTheVerticalSpeed) {
    auto legs = Make("    ChangeAnimSpeedByVertSpeed\n")->Get<ChangeAnimSpeedByVertSpeed>();
    // Small speeds in either direction give 0, a speed just above that jumps to 0.6, and large
    // ones stop at 2 with their sign kept: 0.07 gives 0, 0.1 gives 0.6 and -5 gives -2.
    for (auto [speed, walk] : {std::pair{0.07f, 0.0f}, {-0.07f, 0}, {0.1f, 0.6f}, {-1, -1}, {5, 2}, {-5, -2}})
        EXPECT_EQ(legs->WalkSpeed(speed), walk) << speed;
}

TEST_F(SmallMovements, DestroyingAnObjectDuringAnAnimationIsSafe) {
    auto vines = Make("    Animator\n    OneShotAnimation\n");
    vines->Get<OneShotAnimation>()->Play();
    // Capturing begins after the animation has started, so the log covers the destruction and the
    // steps after it, when a leftover callback could still complain.
    CapturedLog log;
    vines->Destroy();
    Play(0.1f);
    EXPECT_EQ(log.text, "");
}

TEST_F(SmallMovements, OnlyKobbinHasSkins) {
    auto looks = Template("    KobbinClassAnimationSwitcher\n"
                          "        grumkinBaseSprite slime_boss\n"
                          "        KobbinSkins plain second plain\n"
                          "        looks\n"
                          "            - class_kobbin plain\n"
                          "            - class_vuzoriva plain\n")
                     ->Get<KobbinClassAnimationSwitcher>();
    // Skin 4 takes the slime_boss sprite and the second controller, but for Kobbin alone; Vuzoriva
    // keeps its own look with the same number. Skin 5 falls back to the normal Kobbin look, which
    // the sprite proves, since "plain" is also the third entry of KobbinSkins.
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
        // Seeding comes before the object is made, so every random choice of the movement can be
        // repeated for a failing seed.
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
            // The sprite may rest between two samples but not sink; the tolerance absorbs float
            // error.
            EXPECT_GE(mote->Position().y, last - 1e-3f);
            last = mote->Position().y;
        }
        EXPECT_NEAR(last, 7, 1e-3f);
        // A stretch changes the scale on the way, so it has to be undone by the time the sprite
        // rests at endY.
        EXPECT_NEAR(mote->Scale().y, 1, 1e-3f);
    }
}

TEST_F(SmallMovements, AGroupFadesOutAndIsHidden) {
    auto group = Make("    FadeInOut\n"
                      "        FadeTime 0.5\n"
                      "    child Part\n"
                      "        SpriteRenderer\n");
    auto part = group->GetInChildren<SpriteRenderer>();
    EXPECT_EQ(part->color.a, 0);
    Play(0.6f);
    EXPECT_EQ(part->color.a, 1);
    group->Get<FadeInOut>()->FadeOut(true);
    // Together the two waits last 0.6 seconds around a FadeTime of 0.5: at 0.4 the group must
    // still be active, and only after the fade may it be hidden.
    Play(0.4f);
    EXPECT_TRUE(group->IsActive());
    Play(0.2f);
    EXPECT_FALSE(group->IsActive());
}

TEST_F(SmallMovements, AnimationStatesCanFlipHideAndDestroyTheirObject) {
    auto shown = Make("    Animator\n"
                      "        controller moods\n"
                      "    SpriteRenderer\n"
                      "    FlipOnAnim\n"
                      "    HideAfterAnim\n"
                      "    DestroyOnAnimation\n"
                      "asset AnimatorController moods\n"
                      "    states\n"
                      "        - calm\n"
                      "        - Flip\n"
                      "        - SetInvis\n"
                      "        - destroy\n");
    std::string seen;
    for (const char* state : {"calm", "Flip", "calm", "Flip", "SetInvis"}) {
        shown->Get<Animator>()->Play(state);
        Play(4 * Time::Step); // flipping in every frame would undo itself
        // The flip belongs to entering the state: the second "calm" leaves the sprite facing left,
        // and the next "Flip" turns it right again. Activity is tested first because a hidden
        // object still has a flipX value.
        seen += !shown->IsActive() ? "hidden " : shown->Get<SpriteRenderer>()->flipX ? "left " : "right ";
    }
    EXPECT_EQ(seen, "right left left right hidden ");
    // The previous state hid the object, so it is shown again before the last state is played.
    shown->SetActive(true);
    shown->Get<Animator>()->Play("destroy");
    Play(0.1f);
    EXPECT_FALSE(shown);
}

TEST_F(SmallMovements, AnimationEventsCanNotifyCodeShowAnObjectAndDestroyTheirOwn) {
    auto scene = Make("    child Actor\n"
                      "        Animator\n"
                      "            controller act\n"
                      "        AnimationEventBroadcaster\n"
                      "        ObjectEnabler\n"
                      "            toEnable @Next\n"
                      "        ObjectDestroyer\n"
                      "    child Next\n"
                      "        inactive\n"
                      "asset AnimatorController act\n"
                      "    states\n"
                      "        - acts acts\n"
                      "asset AnimationClip acts\n"
                      "    length 1\n"
                      "    events\n"
                      "        - 0.2 AnimationEventBroadcaster.AnimationAction\n"
                      "        - 0.4 AnimationEventBroadcaster.AnimationFinished\n"
                      "        - 0.6 ObjectEnabler.Enable\n"
                      "        - 0.8 ObjectDestroyer.DestroyThisObject\n");
    // Declared before the two subscriptions, so it outlives them; both callbacks hold a reference
    // to it.
    std::string told;
    auto actor = scene->Child("Actor");
    auto acts = actor->Get<AnimationEventBroadcaster>()->OnAnimationAction.Add([&] { told += "acts "; });
    auto ends = actor->Get<AnimationEventBroadcaster>()->OnAnimationFinished.Add([&] { told += "ends "; });
    // Half a second passes the events at 0.2 and 0.4 but not the one at 0.6, so Next must still be
    // inactive. The enabling event has to precede the one at 0.8, which destroys the actor that
    // carries the enabler.
    Play(0.5f);
    EXPECT_EQ(told, "acts ends ");
    EXPECT_FALSE(scene->Child("Next")->IsActive());
    Play(0.5f);
    EXPECT_TRUE(scene->Child("Next")->IsActive());
    EXPECT_FALSE(actor);
}

TEST_F(SmallMovements, OnlyObjectsWithTheGivenTagAreDestroyed) {
    // The second component has no tag set. It must not take the untagged scene or Plain as a
    // match, so exactly one of the two children remains.
    auto scene = Make("    DestroyObjectsWithTag\n"
                      "        tagToDestroy Old\n"
                      "    add DestroyObjectsWithTag\n"
                      "    child Plain\n"
                      "    child Left\n"
                      "        tag Old\n");
    Play(0.1f);
    ASSERT_TRUE(scene);
    EXPECT_EQ(scene->Children().size(), 1u);
}

TEST_F(SmallMovements, AFloatingObjectMovesUpAndDownAroundItsPosition) {
    auto thing = Make("    position 3 5\n"
                      "    SinMove\n"
                      "        height 0.5\n"
                      "        speed 4\n");
    float low = 5, high = 5;
    for (int i = 0; i < 100; i++) {
        // Sampling after every single step is needed to catch the turning points at 5 - 0.5 and 5
        // + 0.5.
        Play(Time::Step);
        low = std::min(low, thing->Position().y);
        high = std::max(high, thing->Position().y);
    }
    EXPECT_NEAR(low, 4.5f, 0.01f);
    EXPECT_NEAR(high, 5.5f, 0.01f);
    EXPECT_EQ(thing->Position().x, 3);
}

TEST_F(SmallMovements, ACoverFadesOutAndAGroupFadesIn) {
    auto cover = Make("    Image\n"
                      "        disabled\n"
                      "    FadeInAndHide\n"
                      "    child Group\n"
                      "        CanvasGroup\n"
                      "        CanvasFadeIn\n");
    auto image = cover->Get<Image>();
    auto group = cover->Child("Group")->Get<CanvasGroup>();
    EXPECT_EQ(group->alpha, 0);
    Play(0.4f);
    EXPECT_TRUE(image->IsEnabled());
    EXPECT_TRUE(image->color.a < 0.5f && group->alpha > 0.5f);
    Play(0.4f);
    EXPECT_FALSE(image->IsEnabled());
    EXPECT_EQ(group->alpha, 1);

    // The copy is taken when the image is already disabled, so finding it enabled at the end shows
    // both that the copy's fade began and that its end never came.
    auto kept = cover->Copy();
    Play(0.1f);
    kept->Get<FadeInAndHide>()->Destroy(); // the fade must not call it any more
    Play(0.5f);
    EXPECT_TRUE(kept->Get<Image>()->IsEnabled());
}

TEST_F(SmallMovements, AZoomEffectEndsAtTheNormalSizeEachTimeItIsShown) {
    auto picture = Make("    scale 2 2\n"
                        "    ZoomOutEffect\n");
    EXPECT_EQ(picture->LocalScale().x, 2.5f);
    Play(0.5f);
    picture->SetActive(false);
    picture->SetActive(true);
    // Showing the object again in mid-zoom starts from 2.5 once more, which is 1.25 times the
    // normal size 2. Taking the partly shrunk scale as normal would give a larger start and a
    // wrong end.
    EXPECT_EQ(picture->LocalScale().x, 2.5f);
    Play(3);
    EXPECT_GT(picture->LocalScale().x, 2.01f);
    Play(2.1f);
    EXPECT_EQ(picture->LocalScale().x, 2);
}

TEST_F(SmallMovements, LightningFlickersBetweenItsEnds) {
    auto bolt = Make("    LineRenderer\n"
                     "        inWorld false\n"
                     "    LineLightningBolt\n"
                     "        length 8\n"
                     "        positionSets 2\n"
                     "        interval 0.1\n")
                    ->Get<LineRenderer>();
    std::vector<std::vector<Vec2>> shapes;
    for (int i = 0; i < 100; i++) {
        Play(Time::Step);
        // Keeps a shape only when it differs from the last one kept, so the list holds changes
        // rather than steps.
        if (bolt->points.empty() || (!shapes.empty() && bolt->points == shapes.back())) continue;
        shapes.push_back(bolt->points);
    }
    // Has to stop the test on failure, because the next lines index the first three shapes.
    ASSERT_NEAR(double(shapes.size()), 14, 2); // in two seconds
    EXPECT_NE(shapes[0], shapes[1]);
    // With two position sets the bolt alternates between them, so every other shape is the same.
    EXPECT_EQ(shapes[0], shapes[2]);
    for (auto& points : shapes) {
        ASSERT_EQ(points.size(), 5u);
        EXPECT_EQ(points.front(), Vec2());
        EXPECT_EQ(points.back(), Vec2(8, 0));
        for (size_t i = 1; i < 4; i++) {
            EXPECT_GT(points[i].x, points[i - 1].x);
            // Inner points lie to either side of the straight line, at least 0.5 and at most 1
            // away, while both ends stay fixed.
            EXPECT_TRUE(std::abs(points[i].y) >= 0.5f && std::abs(points[i].y) <= 1) << points[i].y;
        }
    }
}

TEST_F(SmallMovements, ABouncingTextMovesSidewaysEachTimeItIsShown) {
    auto text = Make("    BouncingText\n"
                     "    child Text\n"
                     "        Label\n")
                    ->Get<BouncingText>();
    EXPECT_FALSE(text->object->IsActive());
    for (int i = 0; i < 3; i++) {
        // Read anew in each round, so sideways movement left over from earlier rounds does not
        // count towards this one.
        float from = text->object->Position().x;
        text->Activate("12", false);
        Play(0.45f);
        EXPECT_EQ(text->Text()->color.a, 1) << i;
        EXPECT_GT(text->object->LocalScale().x, 0.8f) << i;
        EXPECT_GT(text->object->Position().y, 0.2f) << i;
        Play(0.5f);
        EXPECT_LT(text->Text()->color.a, 0.5f);
        EXPECT_LT(text->object->LocalScale().x, 0.8f);
        float way = std::abs(text->object->Position().x - from);
        EXPECT_TRUE(way > 0.4f && way < 2) << way;
        Play(0.1f);
        EXPECT_FALSE(text->object->IsActive());
    }
    text->Activate("1", false);
    Play(0.7f);
    text->Activate("2", false);
    // By now 1.4 seconds have passed since the first text, more than the 1.05 after which a text
    // was gone above, but only 0.7 since the second.
    Play(0.7f);
    EXPECT_TRUE(text->object->IsActive()) << "the second text has started over";
    // A draw smaller than the minimum of 0.5 is raised to it with its sign kept, so -0.1 becomes
    // -0.5; larger draws such as 1.5 pass unchanged.
    for (auto [drawn, way] : {std::pair(0.1f, 0.5f), {-0.1f, -0.5f}, {1.5f, 1.5f}, {-1.5f, -1.5f}})
        EXPECT_EQ(BouncingText::SidewaysDistance(drawn, 0.5f, 2), way);
}

TEST_F(SmallMovements, ABarMadeOfOneSpriteShowsItsShare) {
    auto bar = Make("    scale 4 2 1\n"
                    "    inactive\n"
                    "    SpriteRenderer\n"
                    "    UpdateBar\n");
    // The size is set while the bar is still inactive and must take effect once it is shown: half
    // of width 4 is 2, and the height stays as it was.
    bar->Get<UpdateBar>()->UpdateSize(0.5f);
    bar->SetActive(true);
    Play(0.1f);
    EXPECT_EQ(bar->Get<SpriteRenderer>()->flash.a, 1);
    Play(3);
    EXPECT_EQ(bar->Get<SpriteRenderer>()->flash.a, 0);
    EXPECT_NEAR(bar->LocalScale().x, 2, 0.01f);
    EXPECT_EQ(bar->LocalScale().y, 2);
    bar->SetActive(false);
    bar->SetActive(true);
    // A full bar must return to width 4. If the width at the time of showing counted as full, the
    // result would be 2.
    bar->Get<UpdateBar>()->UpdateSize(1);
    Play(3);
    EXPECT_NEAR(bar->LocalScale().x, 4, 0.01f) << "it was hidden half full";
}

}
