#include "engine/input/InputSource.h"
#include "engine/interface/EventSystem.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Toggle.h"
#include "engine/view/Camera.h"
#include "game/audio/BGMController.h"
#include "game/input/ControllerInspection.h"
#include "game/settings/SettingsManager.h"
#include "game/ui/common/ModalPanel.h"
#include "game/ui/common/PauseMenu.h"
#include "game/ui/hud/DeckInfoManager.h"
#include "tests/game/ui/MenuGame.h"

namespace {

using InputSource::PadButton;

class MenuTest : public MenuGame {
protected:
    static bool OptionsOpen() { return Find("Options")->IsActive(); }
    void Tap(const std::function<void(bool down)>& control) {
        control(true);
        Frames(3);
        control(false);
        Frames(3);
    }
    static Vec2 PlaceOf(const char* path) { return Camera::Main()->ToScreen(Find(path)->Position()); }
};

TEST_F(MenuTest, StartsWithItsMusic) {
    ASSERT_EQ(World::ActiveScene().name, "MainMenu");
    Ref music = BGMController::instance;
    ASSERT_TRUE(music && music->mapAudioSource->IsPlaying());
    EXPECT_EQ(music->mapAudioSource->clip->Name(), "music_menu");
    EXPECT_FALSE(EventSystem::Current()->Selection()); // until keys or a pad are used
}

TEST_F(MenuTest, CanBeUsedByEachDeviceAlone) {
    auto key = [](const char* name) {
        return [name](bool down) { InputSource::FeedKey(InputSource::KeyNamed(name), down); };
    };
    auto pad = [](PadButton button) { return [button](bool down) { InputSource::FeedPadButton(0, button, down); }; };
    auto mouse = [](const char* path) {
        return [place = PlaceOf(path)](bool down) {
            InputSource::FeedMouseMove(place);
            InputSource::FeedMouseButton(InputSource::MouseButton::Left, down);
        };
    };
    auto finger = [](const char* path) {
        return [place = PlaceOf(path)](bool down) {
            InputSource::FeedTouch(1, down ? InputSource::TouchPhase::Began : InputSource::TouchPhase::Ended, place);
        };
    };
    constexpr const char *Open = "Safe/Menu/Options", *Close = "Options/Panel/Back";

    Tap(mouse(Open));
    EXPECT_TRUE(OptionsOpen());
    Tap(mouse(Close));
    EXPECT_FALSE(OptionsOpen());

    Tap(finger(Open));
    EXPECT_TRUE(OptionsOpen());
    Tap(finger(Close));
    EXPECT_FALSE(OptionsOpen());

    EventSystem::Current()->Select(nullptr);
    Tap(pad(PadButton::Down)); // back to what was used last
    Tap(pad(PadButton::South));
    EXPECT_TRUE(OptionsOpen());
    for (auto way : {PadButton::Down, PadButton::Down}) Tap(pad(way));
    Tap(pad(PadButton::South));
    EXPECT_FALSE(OptionsOpen());

    for (int i = 0; i < 2; i++) Tap(key("Space"));
    EXPECT_TRUE(OptionsOpen()); // where the pad has left it
    Tap(key("Escape"));
    EXPECT_FALSE(OptionsOpen());
}

TEST_F(MenuTest, VolumesAreHeardAtOnceAndKeptWhenAccepted) {
    auto settings = SettingsManager::Instance();
    auto level = [](const char* mixer, const char* name) { return *Content::Get<AudioMixer>(mixer)->Level(name); };
    Find("Options")->SetActive(true);
    auto music = Find("Options/Panel/Music/Slider")->Get<Slider>(),
         effects = Find("Options/Panel/Effects/Slider")->Get<Slider>();
    float before = settings->BgmVol();
    music->Set(0.1f);
    effects->Set(0.5f);
    EXPECT_NEAR(level("BGM", "MasterBGMVolume"), -24, 0.01f);
    EXPECT_NEAR(level("SFX", "SFXVolume"), -6.02f, 0.01f);
    Find("Options/Panel/Back")->Get<Button>()->Click();
    EXPECT_EQ(settings->BgmVol(), before);

    Find("Options")->SetActive(true);
    music->Set(0);
    Find("Options/Panel/Accept")->Get<Button>()->Click();
    EXPECT_EQ(settings->BgmVol(), 0);
    EXPECT_EQ(level("BGM", "MasterBGMVolume"), -80);
    EXPECT_FALSE(OptionsOpen());
}

TEST_F(MenuTest, MusicWaitsForAJingle) {
    Ref music = BGMController::instance;
    auto clip = [](const char* name) { return Audio::Find(name); };
    music->SetBattleAudio(clip("music_forest_battle"));
    Frames(60);
    EXPECT_TRUE(music->battleAudioSource->IsPlaying() && !music->mapAudioSource->IsPlaying());
    music->PlayOneTimeJingle(clip("jingle_victory"));
    Frames(60);
    ASSERT_TRUE(music->oneTimeJingleAudioSource->IsPlaying());
    music->QueueBattleAudio(clip("music_boss"));
    music->QueueMapAudio(clip("music_forest_map")); // the last one counts
    EXPECT_FALSE(music->mapAudioSource->IsPlaying());
    Frames(int(clip("jingle_victory")->Length() * 60) + 60);
    EXPECT_TRUE(music->mapAudioSource->IsPlaying() && !music->battleAudioSource->IsPlaying());
    EXPECT_EQ(music->mapAudioSource->clip->Name(), "music_forest_map");
    EXPECT_NEAR(*Content::Get<AudioMixer>("BGM")->Level("BGMVolume"), 0, 0.01f);
}

TEST_F(MenuTest, PlayingLeadsIntoABattleThatCanBePaused) {
    Click("Safe/Menu/Runs/Play");
    Click("Safe/Classes/Start");
    FramesUntil([] { return World::ActiveScene().name == "Battle"; });
    Frames(90);
    Ref music = BGMController::instance;
    EXPECT_TRUE(music->battleAudioSource->IsPlaying() && !music->mapAudioSource->IsPlaying());

    Tap([](bool down) { InputSource::FeedKey(InputSource::KeyNamed("Escape"), down); });
    EXPECT_TRUE(PauseMenu::Paused);
    EXPECT_EQ(Time::Scale(), 0);
    auto panel = World::Find<PauseMenu>()->object->Child("Window/Panel");
    ASSERT_TRUE(panel->ActiveInHierarchy());
    panel->Child("Resume")->Get<Button>()->Click();
    Frames(3);
    EXPECT_FALSE(PauseMenu::Paused);
    EXPECT_EQ(Time::Scale(), 1);

    // The orbs can be looked at by pad as well.
    for (int i = 0; i < 600 && !World::Find<DeckInfoManager>()->currentOrb(); i++) Frames(1);
    auto press = [&](PadButton button) { Tap([button](bool down) { InputSource::FeedPadButton(0, button, down); }); };
    press(PadButton::North);
    EXPECT_TRUE(ControllerInspection::CurrentlyInspecting());
    EXPECT_EQ(EventSystem::Current()->Selection(), World::Find<DeckInfoManager>()->currentOrb());
    press(PadButton::East);
    EXPECT_FALSE(ControllerInspection::CurrentlyInspecting());
}

TEST_F(MenuTest, ADeclinedQuestionCanLeadToTheNext) {
    auto dialog = Find("Dialog")->Get<ModalPanel>();
    auto click = [](const char* button) { Find("Dialog/Panel")->Child(button)->Get<Button>()->Click(); };
    std::string told;
    dialog->Choice(
        "Go on?", [&] { told += "yes "; },
        [&] {
            told += "no ";
            dialog->Choice(
                "Begin anew?", [&] { told += "anew "; }, [] {});
        });
    click("No");
    EXPECT_TRUE(dialog->object->IsActive());
    click("Yes");
    EXPECT_FALSE(dialog->object->IsActive());
    EXPECT_EQ(told, "no anew ");

    dialog->NotifyWithDismiss("Saved games stay here.", "SEEN");
    Find("Dialog/Panel/Dismiss/Toggle")->Get<Toggle>()->Set(true);
    click("Okay");
    dialog->NotifyWithDismiss("Saved games stay here.", "SEEN");
    EXPECT_FALSE(dialog->object->IsActive());
    dialog->Notify("Something else.");
    EXPECT_TRUE(dialog->object->IsActive());
    EXPECT_FALSE(Find("Dialog/Panel/Dismiss")->IsActive());
}

}
