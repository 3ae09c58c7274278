#include "game/foundation/ObjectHelpers.h"
#include "engine/interface/Selectable.h"
#include "engine/motion/Animator.h"
#include "engine/platform/Platform.h"
#include "engine/storage/Preferences.h"
#include "game/foundation/ObjectPool.h"
#include "tests/game/save/SavedGame.h"

namespace {

class ObjectHelpers : public SavedGame {
protected:
    static void Open(const std::string& lines) { Content::Open({{"health.txt", Health}, {"test.txt", lines}}); }
    static Ref<Object> Make(const char* name = "Thing") { return Content::Template(name)->Copy(); }
};

TEST_F(ObjectHelpers, AnAnimationCanEnableTheAnimatorOfItsLastChild) {
    Open(R"(
asset AnimationClip arrives
    length 0.5
    events
        - 0.5 EnableChildAnimator
asset AnimatorController arrival
    states
        - arriving arrives
template Thing
    AnimationHooks
    Animator
        controller arrival
    child First
        Animator
            disabled true
    child Last
        Animator
            disabled true
)");
    auto thing = Make();
    Play(0.4f);
    EXPECT_FALSE(thing->Child("Last")->Get<Animator>()->IsEnabled());
    Play(0.2f);
    EXPECT_TRUE(thing->Child("Last")->Get<Animator>()->IsEnabled());
    EXPECT_FALSE(thing->Child("First")->Get<Animator>()->IsEnabled());
}

TEST_F(ObjectHelpers, AHintIsShownOnlyAFewTimes) {
    Open(R"(
template Thing
    PlayerPrefGameObjectHide
        playerPrefKey HintSeen
        threshold 2
        incrementOnStart true
template Other
    PlayerPrefGameObjectHide
        playerPrefKey HintSeen
        threshold 2
)");
    auto shown = [](const char* name) {
        auto thing = Make(name);
        Play(Time::Step);
        return thing->IsActive();
    };
    for (int start = 1; start <= 4; start++) {
        Preferences::Flush();
        Restart();
        EXPECT_EQ(shown("Thing"), start <= 2) << start;
        EXPECT_EQ(shown("Other"), start <= 2) << "it doesn't count how often it is shown";
    }
    Make("Other")->Get<PlayerPrefGameObjectHide>()->ResetPlayerPref();
    EXPECT_TRUE(shown("Thing"));
}

TEST_F(ObjectHelpers, DuplicatesOfAnActiveObjectAreDestroyed) {
    Open(R"(
template Thing
    AnimationHooks
    Animator
    DestroyObjectIfDuplicateBehaviorExists
        TargetType @:Animator
)");
    Object::Make("Other")->Add<AnimationHooks>();
    auto first = Make(), second = Make();
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    first->SetActive(false);
    EXPECT_TRUE(Make());
}

TEST_F(ObjectHelpers, AButtonCanBeDisabledOnPhones) {
    Open("template Thing\n    Button\n    DisableButtonOnMobile\n");
    for (auto kind : {RunningKind::Computer, RunningKind::Phone}) {
        StartOptions options;
        options.headless = true;
        options.kind = kind;
        Platform::Start(options);
        auto button = Make()->Get<Button>();
        Play(Time::Step);
        EXPECT_EQ(button->interactable, kind != RunningKind::Phone);
        Platform::Stop();
    }
}

TEST_F(ObjectHelpers, ThePoolReusesOneObjectForEachTemplate) {
    Open("template Thing\ntemplate Other\n");
    auto pool = Object::Make("Pool")->Add<ObjectPoolerDict>();
    auto lend = [&](const char* name) { return pool->InstantiateObject(Content::Template(name)); };
    auto thing = lend("Thing");
    EXPECT_EQ(lend("Thing"), thing);
    EXPECT_NE(lend("Other"), thing);
    thing->Destroy();
    EXPECT_TRUE(lend("Thing"));
    auto other = lend("Other");
    for (bool active : {false, true}) pool->object->SetActive(active);
    EXPECT_NE(lend("Other"), other) << "the old one stays with its user";
    EXPECT_TRUE(other);
}

}
