#pragma once

#include "engine/Engine.h"

#include <deque>

class Hand;
class Selectable;

// Goes through what the main menu offers besides a run, one thing after the other.
class MenuVisit {
public:
    enum class Extent { Book, Everything };
    MenuVisit(Hand& hand, RandomGenerator& whims, Extent extent);

    // Does the next thing when the hand is free. True: it only saw that the last one is done.
    bool Act();
    bool IsOver() const { return _steps.empty(); }
    size_t StepsLeft() const { return _steps.size(); }
    // What can't be reached or left, or does not do what it should. Empty: all goes well.
    std::string Fault() const;

private:
    // Goes on acting until it is done.
    struct Step {
        std::string name;
        std::function<void()> act;
        std::function<bool()> done;
    };
    void Do(std::string name, std::function<void()> act, std::function<bool()> done);
    void Open(const char* button, const char* window);
    void Close(const char* window, std::function<void()> act);
    void ReadBook();
    void TurnBestiary();
    void ReadPastRun();
    void PrepareRun();
    void ChangeOptions();
    void ChangeOption(const std::string& row);
    void DeleteProgress();
    Ref<Selectable> OptionIn(const std::string& row) const;

    Hand& _hand;
    RandomGenerator& _whims;
    std::deque<Step> _steps;
    float _stepSince = 0;
};
