#pragma once

#include "engine/Engine.h"

#include <map>

class Enemy;

// What the enemies of a battle did besides attacking, for the reports: whom they summoned and ate, what they changed.
class Deeds {
public:
    Deeds();
    ~Deeds();
    std::string Text() const; // of the latest battle; ", summoned bat 3"

private:
    void BattleBegins();
    void TurnBegins();
    void Summoned(const Ref<Enemy>& enemy);
    void Follow(const Ref<Enemy>& enemy);
    std::map<std::string, int> _deeds;                     // and how often
    std::vector<std::pair<Ref<Enemy>, std::string>> _food; // for others, with their names
    int _dullPegs = 0;
    int _listening = 0;
    std::vector<Subscription> _watching;
};
