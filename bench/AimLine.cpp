#include "bench/Bench.h"
#include "game/orb/PachinkoBall.h"
#include "game/orb/PredictionManager.h"
#include "game/pegboard/MovingPegs.h"
#include "game/pegboard/Peg.h"
#include "game/relics/RelicManager.h"

bool MeasureRealAimLine() {
    Content::Open();
    Content::Only<RelicManager>()->Reset();
    auto board = Object::Make("Board");
    std::vector<Ref<Object>> moving;
    for (int i = 0; i < Pegs; i++) {
        Ref<Object> peg = Content::Template("RegularPeg")->CopyAt(PegPlace(i), board);
        if (i >= Moving) continue;
        peg->Add<PegMoveAndReturn>()->SetEnabled(false); // moved from here
        moving.push_back(peg);
    }
    auto aim = Content::Template("AimPrediction")->Copy()->Get<PredictionManager>();
    World::Advance(Time::Step);
    aim->Initialize(board, Content::Template("PegboardFrame")->Copy(), false);
    aim->CopyAllPegs();
    auto orb = Content::Template("StoneOrb-Lvl1")->CopyAt({0, 3.5f});
    aim->InitializePachinko(orb, orb->Position(), false, false);

    // The longest line there is: above the pegs it touches nothing.
    BareWorld bare(2); // a live peg has its solid collider and a trigger
    float shift = 0;
    auto predict = [&](bool moved) {
        shift += 0.01f;
        for (size_t i = 0; moved && i < moving.size(); i++)
            moving[i]->SetPosition(PegPlace(int(i)) + Vec2{std::sin(shift) * 0.3f, 0});
        aim->Predict(orb, orb->Position(), Vec2{0.966f, 0.259f} * 400);
    };
    double least = Measure(400, [&] { bare.Fly(); });
    double still = Measure(400, [&] { predict(false); });
    double moved = Measure(400, [&] { predict(true); });
    const auto& line = aim->line()->points;
    bool whole = line.size() == Steps && line[Steps - 1] != line[Steps - 2];
    if (!whole) std::printf("The aim line touched something\n");
    World::Reset();
    bool good = whole;
    good &= Report("The game's aim line over a still board, against bare steps", still / least, 2, "times");
    good &= Report("The same over 60 pegs that move", moved / least, 5, "times");
    return good;
}
