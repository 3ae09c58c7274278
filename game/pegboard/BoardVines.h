#pragma once

#include "engine/Engine.h"

class PegBoardRivureraVine;
class PegManager;

// The vines of a board, each between two pegs.
class BoardVines {
public:
    static constexpr float RivureraVineMinLength = 3.2f, RivureraVineMaxLength = 6.4f;
    static constexpr float C20RozuzRivureraVineMinLength = 4.8f, C20RozuzRivureraVineMaxLength = 12;

    explicit BoardVines(PegManager& board) : _board(board) {}

    bool isC20Rozuz = false;
    int CreateRivureraVines(int numVinesToCreate); // how many found a place
    int RemoveRandomRivureraVines(int amount);
    void RemoveDestroyedVinesFromList(Ref<PegBoardRivureraVine> destroyedVine);
    void CheckForRivureraInVinesAchievement();

private:
    PegManager& _board;
    std::vector<Ref<PegBoardRivureraVine>> _vines;
};
