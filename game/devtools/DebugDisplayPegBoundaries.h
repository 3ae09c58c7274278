#pragma once

#include "engine/Engine.h"

// Draws over a board where its pegs may lie, where the orb starts and where the bumpers at its foot are. In the editor
// only.
class DebugDisplayPegBoundaries : public Component {
    FIELDS(DebugDisplayPegBoundaries, Component, xBoundary, yBoundary, yOffset, spawnPointOffset, orbSpawnPoint,
           alternateSpawns, bottomBumperPositions, bottomBumperSize)

public:
    float xBoundary = 8, yBoundary = 5.6f, yOffset = -2.12f;
    Vec2 spawnPointOffset{0, -1.5f}, orbSpawnPoint{0, 4};
    std::vector<Vec2> alternateSpawns;
    std::vector<Vec2> bottomBumperPositions{{-5.5f, -8}, {-2, -8}, {2, -8}, {5.5f, -8}};
    float bottomBumperSize = 1;

    int numPegs() const; // on the board below
    void Started() override;

private:
    void Draw(std::vector<Vec2> outline, Color color);
    void DrawCircle(Vec2 middle, float radius, Color color);
};
