#pragma once

#include "game/map/SeededTextScenarioNodeData.h"
#include "tests/game/foundation/SavedGame.h"

class DialogueDisplay;

// The real room of events, entered from a node of the forest.
class EventGame : public SavedGame {
protected:
    EventGame();
    ~EventGame() override;

    // With a new deck, 100 gold and all health, until the conversation has begun.
    void Enter(const char* event, std::shared_ptr<SeededTextScenarioNodeData> seeded = nullptr);
    void SetWaysOn(int count) { _waysOn = count; }

    static Ref<DialogueDisplay> Talk();
    static bool IsReading(); // a line without answers
    static std::string Answers();
    static void GoOn();
    static void Answer(const char* key); // by its name in the texts of the event

    static std::shared_ptr<SeededTextScenarioNodeData> Luck(int seed);

private:
    int _waysOn = 2;
};
