#include "tests/game/rooms/EventGame.h"

#include "engine/dialogue/DialogueDisplay.h"
#include "engine/dialogue/DialogueRunner.h"
#include "engine/dialogue/DialogueVariables.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "game/deck/DeckManager.h"
#include "game/map/MapDataScenario.h"
#include "game/map/MapNode.h"
#include "game/relics/RelicManager.h"
#include "game/run/CurrencyManager.h"
#include "game/run/FloatVariable.h"
#include "game/run/StaticGameData.h"
#include "game/ui/common/PauseMenu.h"

EventGame::EventGame() { ReadControls(); }

EventGame::~EventGame() {
    World::Reset();
    InputSource::Reset();
    PauseMenu::PauseBlock = false;
    DialogueVariables::values.Clear();
}

void EventGame::Enter(const char* event, std::shared_ptr<SeededTextScenarioNodeData> seeded) {
    World::Reset();
    Content::Open();
    DialogueVariables::values.Clear();
    Random.Seed(1);
    auto relics = Relics();
    relics->PopulateRelicPools(Class::Kobbin);
    relics->Reset();
    relics->SetupInternalRelicPools();
    auto deck = Content::Only<DeckManager>();
    deck->SetupClassOrbPools(Class::Kobbin);
    deck->InstantiateDeck({Content::Template("StoneOrb-Lvl1"), Content::Template("PoisonOrb-Lvl1"),
                           Content::Template("DaggerOrb-Lvl2"), Content::Template("CoinOrb-Lvl2"),
                           Content::Template("StoneOrb-Lvl3"), Content::Template("EchoOrb-Lvl3")});
    CurrencyManager::Instance()->AddGold(100, true);
    FloatVariable::MaxHealth()->Reset();
    FloatVariable::Health()->Reset();

    // The places of the forest, as they are before there is a map
    auto places = Content::Template("ForestAct")->GetAllInChildren<MapNode>(true);
    auto place = std::ranges::find_if(places, [this](auto& node) { return int(node->ChildNodes().size()) == _waysOn; });
    StaticGameData::currentNode = *place;
    StaticGameData::dataToLoad = Content::Get<MapDataScenario>(event);
    StaticGameData::seededNodeData = std::move(seeded);
    World::Load("TextScenario")->Activate();
    Play(1.5f);
}

Ref<DialogueDisplay> EventGame::Talk() { return World::Find<DialogueDisplay>(); }

bool EventGame::IsReading() { return Talk() && Talk()->next->object->IsActive() && !Talk()->line->text.empty(); }

std::string EventGame::Answers() {
    std::string texts;
    for (auto& response : Talk()->responses)
        if (response->object->IsActive()) texts += response->object->GetInChildren<Label>()->text + "\n";
    return texts;
}

void EventGame::GoOn() {
    Talk()->runner->Continue();
    Play(0.1f);
}

void EventGame::Answer(const char* key) {
    auto event = As<MapDataScenario>(StaticGameData::dataToLoad);
    std::string text = Conversation::Format("@Scenario/" + event->scenarioName + "/" + key);
    for (auto& response : Talk()->responses) {
        if (!response->object->IsActive() || response->object->GetInChildren<Label>()->text != text) continue;
        response->Get<Button>()->Click();
        Play(0.1f);
        return;
    }
    FAIL() << "Nobody can answer \"" << text << "\", but\n" << Answers();
}

std::shared_ptr<SeededTextScenarioNodeData> EventGame::Luck(int seed) {
    auto luck = std::make_shared<SeededTextScenarioNodeData>(false);
    luck->randomState = std::make_shared<SerializableRandomState>(seed, 0);
    return luck;
}
