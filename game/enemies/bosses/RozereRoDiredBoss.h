#pragma once

#include "game/enemies/StationaryEnemy.h"

// The last boss, fought in two phases on a board of its own. Much of the battle changes with the phase.
class RozereRoDiredBoss : public StationaryEnemy {
    FIELDS(RozereRoDiredBoss, StationaryEnemy)

public:
    using RozereRoDiredPhaseTransitionStarted = Event<>;
    static inline RozereRoDiredPhaseTransitionStarted PreTransitionStarted, OnRozereRoDiredPhaseTransitionStarted;
    static int CurrentPhase() { return _currentPhase; } // 1 or 2

private:
    static inline int _currentPhase = 1;
};
