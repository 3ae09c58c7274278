#pragma once

#include "engine/Engine.h"
#include "game/pegboard/PegKinds.h"

// Builds the board of a boss that is a television: a frame of two rows of pegs with two antennas, and three pictures on
// its screen. It works while content is built, not in play.
class MivomiBossLayoutHelper : public Component, public PegKinds {
    FIELDS(MivomiBossLayoutHelper, Component, Peg, Bomb, TopCenterPos, RightCenterPos, HalfWidthCount, HeightCount,
           HorizontalInterval, VerticalInterval, InnerLineInterval, TVRightDir, TVLeftDir, Lumsa, LumsaOffset, Kerrow,
           KerrowOffset, Vintel, VintelOffset)

public:
    struct Place {
        Vec2 position;
        SlimeType slime = SlimeType::None;
        bool isBomb = false;
    };
    std::vector<Place> Places() const; // in the order in which they are numbered
    void _generatePegs();              // instead of those that are there

    Ref<Object> Peg, Bomb; // templates
    Vec2 TopCenterPos;
    Vec2 RightCenterPos;                     // a guide for drawing the board; the pegs don't need it
    int HalfWidthCount = 0, HeightCount = 0; // of steps: from the middle to a corner, from the top to the bottom
    float HorizontalInterval = 0, VerticalInterval = 0; // between the edges of two pegs
    float InnerLineInterval = 0;                        // between the two rows at the top
    Vec2 TVRightDir, TVLeftDir;                         // where the antennas point
    std::vector<Vec2> Lumsa, Kerrow, Vintel;            // the pictures, of pegs that bounce, pegs that heal, and bombs
    Vec2 LumsaOffset, KerrowOffset, VintelOffset;
};
