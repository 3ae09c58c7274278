#pragma once

#include "engine/Engine.h"
#include "engine/view/SpriteValue.h"
#include "game/relics/ChallengeEffect.h"

#include <array>

// A handicap that the player can take on for the next act.
class ChallengeData : public Asset {
    FIELDS(ChallengeData, Asset, locKey, sprite, effect)

public:
    std::string locKey; // its name, unless told otherwise
    const Sprite* sprite = nullptr;
    ChallengeEffect effect{};

    void OnValidate() override;
    std::string nameKey() const { return "Challenges/" + locKey + "_name"; }
    std::string descKey() const { return "Challenges/" + locKey + "_desc"; }
};

class ChallengeSet : public Asset {
    FIELDS(ChallengeSet, Asset, _challenges)

public:
    const std::vector<Ref<ChallengeData>>& challenges() const { return _challenges; }
    void ClearList() { _challenges.clear(); }

    void OnValidate() override;

private:
    std::vector<Ref<ChallengeData>> _challenges;
};

// One for each act, for developers.
class ChallengesPerAct : public Asset {
    FIELDS(ChallengesPerAct, Asset, _forestChallenge, _castleChallenge, _minesChallenge, _coreChallenge)

public:
    const Ref<ChallengeData>& forestChallenge() const { return _forestChallenge; }
    const Ref<ChallengeData>& castleChallenge() const { return _castleChallenge; }
    const Ref<ChallengeData>& minesChallenge() const { return _minesChallenge; }
    const Ref<ChallengeData>& coreChallenge() const { return _coreChallenge; }
    std::vector<Ref<ChallengeData>> allDebugChallenges() const; // without gaps
    std::array<ChallengeEffect, 4> challengesEffectsPerAct() const;

private:
    std::array<Ref<ChallengeData>, 4> All() const {
        return {_forestChallenge, _castleChallenge, _minesChallenge, _coreChallenge};
    }
    Ref<ChallengeData> _forestChallenge, _castleChallenge, _minesChallenge, _coreChallenge;
};
