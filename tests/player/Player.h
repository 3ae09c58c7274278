#pragma once

#include "engine/Engine.h"
#include "engine/app/App.h"
#include "tests/player/Hand.h"

#include <filesystem>

class PachinkoBall;

// What became of one battle.
struct BattleReport {
    std::string battle; // its name in content
    enum { Unfinished, Won, Lost } result = Unfinished;
    int shots = 0, turns = 0, discards = 0;
    float healthLost = 0, seconds = 0;
    std::string fault; // empty: all went well
};

// Plays the real game from its first scene on, battle after battle, with nothing but the mouse and some keys.
class Player {
public:
    Player(int seed, const std::filesystem::path& data, std::filesystem::path pictures);

    // Until the next battle has begun, so that the way there counts too. The number is for the pictures.
    BattleReport PlayBattle(int number);

private:
    void Watch();
    void FollowProgress();
    void Act();
    void ChooseReward();
    void Aim();
    int WorthOfAim() const;
    void Show(const char* moment, float delay = 0);
    void TakePicture();

    App _app;
    Hand _hand;
    RandomGenerator _whims; // its own, as the game's decides what happens there
    std::vector<Subscription> _watching;

    BattleReport _report;
    int _number = 0;
    bool _begun = false, _nextBegun = false; // the battle that is reported, and the one after it
    float _nextAct = 0;

    Ref<PachinkoBall> _orb;     // the one to be fired
    std::vector<Vec2> _choices; // where it may be aimed at
    size_t _choice = 0;
    int _framesAtChoice = 0, _bestWorth = 0;
    Vec2 _best;

    size_t _state = 0; // of all that shows that the game goes on
    float _lastChange = 0, _nextLook = 0;

    std::filesystem::path _pictures; // none wanted when empty
    std::string _moment;             // to be pictured
    float _momentAt = 0;
};
