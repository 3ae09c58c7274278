#include "engine/interface/EventSystem.h"
#include "engine/interface/Label.h"
#include "game/attacks/Attack.h"
#include "game/battle/BlackHoleNavigation.h"
#include "game/battle/EnemyInfoManager.h"
#include "game/battle/PlayerHealthController.h"
#include "game/battle/PostBattleController.h"
#include "game/deck/DeckManager.h"
#include "game/enemies/SpawnData.h"
#include "game/input/GameBlockingWindow.h"
#include "game/map/MapNode.h"
#include "game/orb/PachinkoBall.h"
#include "game/pegboard/PegManager.h"
#include "game/run/StaticGameData.h"
#include "game/ui/hud/OrbInfoWidget.h"
#include "game/ui/rewards/BattleUpgradeCanvas.h"
#include "game/ui/rewards/UpgradeConfirmationOrbInspect.h"
#include "tests/game/battle/BattleGame.h"

namespace {

using BattleTest = BattleGame;

// Orbs in the order in which they will be drawn, and what chance makes of the pegs.
TEST_F(BattleTest, TheSameSeedBringsTheSameBattle) {
    auto dealt = [this](int seed) {
        Begin("forest_easy_1", seed);
        Until([] { return Battle()->HasOrbBeenDrawn(); });
        for (auto& orb : Content::Only<DeckManager>()->shuffledDeck) Note(orb->name);
        size_t number = 0;
        for (auto& peg : Battle()->pegManager()->allPegs()) {
            number++;
            if (peg->pegType != Peg::PegType::REGULAR || peg->NumCoins() > 0)
                Note(std::to_string(number) + " " + std::string(NameOf(peg->pegType)) + " " +
                     std::to_string(peg->NumCoins()));
        }
        return log;
    };
    std::string first = dealt(7);
    EXPECT_NE(dealt(8), first);
    EXPECT_EQ(dealt(7), first);
}

TEST_F(BattleTest, ASeedDecidesTheWholeFight) {
    auto fought = [this] {
        Begin("forest_easy_1", 7);
        EXPECT_TRUE(Until([this] { return won || lost; })) << log;
        return log;
    };
    std::string first = fought();
    EXPECT_NE(first.find("shot"), std::string::npos);
    EXPECT_EQ(fought(), first);
}

TEST_F(BattleTest, TheScrollOpensAllAboutTheDrawnOrb) {
    Begin("forest_easy_1", 3);
    auto scroll = World::Find<ScrollButton>();
    Until([&] { return bool(scroll->orbInfoWidget->attack()); });
    scroll->PointerPressed({});
    auto panel = World::Find<UpgradeConfirmationOrbInspect>();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->orbTitle->text, World::Find<BattleController>()->currentAttack()->GetNameWithLevel());
    EXPECT_TRUE(GameBlockingWindow::windowOpen()) << "nothing is shot meanwhile";
    panel->rightArrow->Click();
    EXPECT_EQ(panel->Get<UpgradeConfirmationBase>()->itemImage->grey, 1) << "a level that it doesn't have";
    panel->object->SetActive(false);
    EXPECT_FALSE(GameBlockingWindow::windowOpen());
}

// The states of a turn, in the order in which they follow each other.
TEST_F(BattleTest, TurnsGoRound) {
    Begin("forest_easy_1", 3);
    std::string states;
    State last = BattleController::CurrentBattleState();
    int rounds = 0;
    auto listening = BattleController::OnStartedAwaitingShot.Add([&] { rounds++; });
    Until([&] {
        State now = BattleController::CurrentBattleState();
        if (now != last && rounds == 1) states += std::string(NameOf(now)) + " ";
        last = now;
        return rounds > 1;
    });
    EXPECT_EQ(states, "AWAITING_SHOT_COMPLETION PRE_ATTACK_SPAWN_CHECK DO_ATTACK ATTACKING AWAITING_ENEMY_MOVEMENT "
                      "AWAITING_STATUS_EFFECT_ANIMATIONS AWAITING_ENEMY_CLEANUP SHOULD_SPAWN SPAWNING AWAITING_SHOT ");
    EXPECT_EQ(BattleController::RoundCount(), 2);
}

TEST_F(BattleTest, AScrollShowsTheNextTenEnemies) {
    Begin("forest_easy_1", 7);
    Until([] { return Battle()->HasOrbBeenDrawn(); });
    for (auto& shown : World::FindAll<EnemyInfoElement>()) shown->object->Destroy();
    auto scroll = Content::Template("UpcomingEnemies")->Copy()->Get<EnemyInfoManager>();
    auto seen = [&] {
        for (int i = 0; i < 60; i++) app.Frame();
        auto more = scroll->object->Child("View/Paper/More");
        return std::to_string(World::FindAll<EnemyInfoElement>().size()) +
               (more->IsActive() ? more->Get<Label>()->text : "");
    };
    WaveGroup waves;
    for (int turn = 1; turn <= 12; turn++) waves.waveData.push_back({turn, Content::Get<SpawnData>("slime_small")});
    scroll->Initialize({waves});
    EXPECT_EQ(seen(), "10+2");
    scroll->PopSpawn();
    EXPECT_EQ(seen(), "10+1");
    scroll->PopSpawn();
    scroll->PopSpawn(); // while it is being rolled up
    EXPECT_EQ(seen(), "9");
}

// The shot after a victory, which decides where the run goes on.
class NavigationShot : public BattleGame {
protected:
    void Win(size_t ways) {
        Begin("forest_easy_1", 7);
        for (auto& node : Content::Template("ForestAct")->GetAllInChildren<MapNode>(true))
            if (node->ChildNodes().size() == ways) StaticGameData::currentNode = node;
        Until([] { return BattleController::CurrentBattleState() == State::AWAITING_SHOT; });
        StaticGameData::chosenNextNodeIndex = -1;
        Battle()->TriggerVictory();
        Until([] { return bool(World::Find<BattleUpgradeCanvas>()); });
        World::Find<BattleUpgradeCanvas>()->object->SetActive(false);
        BattleUpgradeCanvas::OnBattleUpgradeOver();
    }
    // Fires the orb that chooses, and lets it fall from there. The first frames belong to the shot.
    Ref<PachinkoBall> Drop(Vec2 place) {
        Until([] { return Orb() && Orb()->IsAiming(); });
        auto orb = Orb();
        orb->Fire(true);
        orb->Get<Body>()->SetPosition(place);
        Until([&] { return !orb || !orb->IsFiring(); }, 600);
        return orb;
    }
    static constexpr float AboveSlots = -8;
};

TEST_F(NavigationShot, TheSlotThatTheOrbFallsIntoIsTheWay) {
    struct {
        size_t ways;
        float x;
        int chosen;
    } cases[] = {{1, 3.4f, 0}, {2, -6.7f, 0}, {2, 3.4f, 1}, {3, 0, 1}, {3, 6.7f, 2}};
    for (auto [ways, x, chosen] : cases) {
        Win(ways);
        Drop({x, AboveSlots});
        EXPECT_EQ(StaticGameData::chosenNextNodeIndex, chosen) << ways << " ways, at " << x;
        EXPECT_EQ(BattleController::CurrentBattleState(), State::NAVIGATION_COMPLETE);
        EXPECT_TRUE(World::Find<PostBattleController>()->winTimeline()->IsActive());
    }
}

TEST_F(NavigationShot, SlotsWithoutAWayHurtAndGiveTheOrbBack) {
    Win(2);
    float health = PlayerHealthController::CurrentHealth();
    Drop({0, AboveSlots});
    EXPECT_EQ(PlayerHealthController::CurrentHealth(), health - 2);
    EXPECT_EQ(StaticGameData::chosenNextNodeIndex, -1);
    auto orb = Drop({6.7f, AboveSlots});
    EXPECT_EQ(StaticGameData::chosenNextNodeIndex, 1);
    // Others of the same shot can hurt, but no longer kill.
    auto post = World::Find<PostBattleController>();
    for (int i = 0; i < 60; i++) post->MisNavigation(orb, 2);
    EXPECT_EQ(PlayerHealthController::CurrentHealth(), 1);
    EXPECT_FALSE(lost);
}

TEST_F(NavigationShot, BlackHolesSwallowTheOrbAndChoose) {
    Win(3);
    auto hole = Object::Make("BlackHole");
    hole->SetPosition({4, 2, 0});
    hole->Add<CircleCollider>()->SetTrigger(true);
    hole->Add<BlackHoleNavigation>();
    Drop({4, 2.6f});
    EXPECT_TRUE(Until([] { return BattleController::CurrentBattleState() == State::NAVIGATION_COMPLETE; }, 120));
    EXPECT_EQ(StaticGameData::chosenNextNodeIndex, 2);
}

}
