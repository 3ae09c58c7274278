#include "game/devtools/DebugDisplayPegBoundaries.h"

#include "engine/platform/Platform.h"
#include "engine/view/LineRenderer.h"
#include "game/pegboard/MovingPegs.h"
#include "game/pegboard/Peg.h"

#include <numbers>

REGISTER(DebugDisplayPegBoundaries);

int DebugDisplayPegBoundaries::numPegs() const {
    int count = int(object->GetAllInChildren<Peg>().size());
    for (auto& circle : object->GetAllInChildren<RotatingPegCircle>()) count += circle->numPegs;
    return count;
}

void DebugDisplayPegBoundaries::Started() {
    if (Platform::Kind() != RunningKind::Editor) return;
    constexpr Color green{0, 1, 0};
    Vec2 low{-xBoundary, yOffset - yBoundary}, high{xBoundary, yOffset + yBoundary};
    Draw({low, {low.x, high.y}, high, {high.x, low.y}, low}, {});
    for (Vec2 bumper : bottomBumperPositions) DrawCircle(bumper, bottomBumperSize, {});
    DrawCircle(orbSpawnPoint + spawnPointOffset, 0.2f, green);
    for (Vec2 spawn : alternateSpawns) DrawCircle(spawn + spawnPointOffset, 0.2f, green);
}

void DebugDisplayPegBoundaries::Draw(std::vector<Vec2> outline, Color color) {
    auto line = Object::Make("Boundary", object)->Add<LineRenderer>();
    line->inWorld = false;
    line->points = std::move(outline);
    line->startWidth = line->endWidth = 0.05f;
    line->startColor = line->endColor = color;
    line->sortingLayer = Content::Get<SortingLayer>("PegBoardOverlay");
}

void DebugDisplayPegBoundaries::DrawCircle(Vec2 middle, float radius, Color color) {
    std::vector<Vec2> outline;
    constexpr int Corners = 24;
    for (int i = 0; i <= Corners; i++) {
        float angle = 2 * std::numbers::pi_v<float> * float(i) / Corners;
        outline.push_back(middle + Vec2{std::cos(angle), std::sin(angle)} * radius);
    }
    Draw(outline, color);
}
