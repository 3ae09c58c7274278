#pragma once

#include "game/pegboard/Peg.h"

class Attack;
class PegManager;

// The critical and refresh pegs of a board: how many there are, and where they move.
class SpecialPegs {
public:
    using Pegs = std::vector<Ref<Peg>>;

    explicit SpecialPegs(PegManager& board) : _board(board) {}

    static int GetPegCount(Peg::PegType type); // in a full set
    void CreateRefreshPegs();
    void ShuffleSpecialPegs(bool forceRefresh);
    void ShuffleCritPegs();
    void FailSafeCreateRefreshPegs();
    void ResolveCritiqualibriumRelic(Ref<Attack> currentOrbAttack);

    // Adds pegs of any kind to the list. Without a number it becomes a full set.
    void CreateSpecialPegs(Pegs& specialPegs, Peg::PegType type, const Pegs* avoidPegs = nullptr, int count = -1,
                           bool seeded = true);
    Pegs CreateBonusSpecialPegs(Peg::PegType pegType, int number); // they stay when the others move

    void HandlePegActivated(Peg::PegType type, const Ref<Peg>& peg);
    void HandlePegCollisionHit(Peg::PegType type, Ref<Peg> peg);
    void DuplicateSpecialPeg(Ref<Peg> peg, int numberOfDuplicatesToAdd);

private:
    void ShufflePegs(Pegs& list, Peg::PegType type, bool resetPrevious);
    Pegs GetAllActiveAndValidConversionSpecialPegBlockerPegs(Peg::PegType pegType, const Pegs* avoidPegs) const;

    PegManager& _board;
    Pegs _resetPegs, _critPegs; // placed here and not yet hit
};
