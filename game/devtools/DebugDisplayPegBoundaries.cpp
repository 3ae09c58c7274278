#include "game/devtools/DebugDisplayPegBoundaries.h"

#include "engine/platform/Platform.h"
#include "engine/view/LineRenderer.h"
#include "game/enemies/bosses/BossUpgrade.h"
#include "game/enemies/bosses/RozereRoDiredActions.h"
#include "game/enemies/bosses/RozereRoDiredBoss.h"
#include "game/pegboard/MovingPegs.h"
#include "game/pegboard/Peg.h"
#include "game/pegboard/PegLayoutAlternator.h"

#include <numbers>

REGISTER(DebugDisplayPegBoundaries, RozereRoDiredDebugDisplayPegBoundaries);

constexpr Color green{0, 1, 0};
constexpr float SpawnRadius = 0.2f;

int DebugDisplayPegBoundaries::numPegs() const {
    int count = int(object->GetAllInChildren<Peg>().size());
    for (auto& circle : object->GetAllInChildren<RotatingPegCircle>()) count += circle->numPegs;
    return count;
}

void DebugDisplayPegBoundaries::Started() {
    if (Platform::Kind() != RunningKind::Editor) return;
    Vec2 low{-xBoundary, yOffset - yBoundary}, high{xBoundary, yOffset + yBoundary};
    Draw(object, {low, {low.x, high.y}, high, {high.x, low.y}, low}, {});
    for (Vec2 bumper : bottomBumperPositions) DrawCircle(object, bumper, bottomBumperSize, {});
    DrawCircle(object, orbSpawnPoint + spawnPointOffset, SpawnRadius, green);
    for (Vec2 spawn : alternateSpawns) DrawCircle(object, spawn + spawnPointOffset, SpawnRadius, green);
}

void DebugDisplayPegBoundaries::Draw(const Ref<Object>& on, std::vector<Vec2> outline, Color color) {
    auto line = Object::Make("Boundary", on)->Add<LineRenderer>();
    line->inWorld = false;
    line->points = std::move(outline);
    line->startWidth = line->endWidth = 0.05f;
    line->startColor = line->endColor = color;
    line->sortingLayer = Content::Get<SortingLayer>("PegBoardOverlay");
}

void DebugDisplayPegBoundaries::DrawCircle(const Ref<Object>& on, Vec2 middle, float radius, Color color) {
    std::vector<Vec2> outline;
    constexpr int Corners = 24;
    for (int i = 0; i <= Corners; i++) {
        float angle = 2 * std::numbers::pi_v<float> * float(i) / Corners;
        outline.push_back(middle + Vec2{std::cos(angle), std::sin(angle)} * radius);
    }
    Draw(on, outline, color);
}

void RozereRoDiredDebugDisplayPegBoundaries::Created() {
    if (rozereRoDiredBoss) debugDisplayPegBoundaries->alternateSpawns = rozereRoDiredBoss->phase2OrbStartingPositions;
}

void RozereRoDiredDebugDisplayPegBoundaries::Frame() {
    if (Platform::Kind() != RunningKind::Editor || !rozereRoDiredBoss) return;
    if (!pegLayoutAlternator) pegLayoutAlternator = World::Find<PegLayoutAlternator>();
    bool second = pegLayoutAlternator && !pegLayoutAlternator->pegboardAActive();
    if (!_marks || second != _secondDrawn) DrawPhase(second);
}

void RozereRoDiredDebugDisplayPegBoundaries::ShowOtherBoard() {
    if (pegLayoutAlternator) pegLayoutAlternator->ToggleActiveLayout();
}

void RozereRoDiredDebugDisplayPegBoundaries::DrawPhase(bool second) {
    if (_marks) _marks->Destroy();
    _marks = Object::Make("Marks", object);
    _secondDrawn = second;
    auto circle = [this](Vec2 middle, float radius, Color color) {
        DebugDisplayPegBoundaries::DrawCircle(_marks, middle, radius, color);
    };
    const auto& board = *debugDisplayPegBoundaries;
    const auto& boss = *rozereRoDiredBoss;
    auto wells = second ? boss.phase2BlackHoleCoordinates : boss.Get<AddBlackHoles>()->blackHoleCoordinates;
    if (auto upgrade = boss.Get<RozereRoDiredBossUpgrade>(); upgrade && includeC20BlackHoles)
        wells.push_back(second ? upgrade->extraBlackHoleLocationPhase2 : upgrade->extraBlackHoleLocationPhase1);
    for (Vec2 well : wells) circle(well, BLACK_HOLE_RADIUS, {0, 0, 0});
    if (!second) return circle(board.orbSpawnPoint + board.spawnPointOffset, SpawnRadius, green);

    float side = board.xBoundary, top = board.yOffset + board.yBoundary;
    float newTop = top + RozereRoDiredBoss::EXTRA_PEGBOARD_HEIGHT;
    DebugDisplayPegBoundaries::Draw(_marks, {{-side, top}, {-side, newTop}, {side, newTop}, {side, top}}, {1, 0, 1});
    for (Vec2 start : boss.phase2OrbStartingPositions) circle(start + board.spawnPointOffset, SpawnRadius, green);
    circle(boss.phase2EyePos + Vec2{0, 0.5f}, EYE_RADIUS, {0, 0, 1});
}
