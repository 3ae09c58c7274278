#include "game/enemies/bosses/PaintingBoardSection.h"

#include "game/foundation/ListExtensions.h"
#include "game/pegboard/RegularPeg.h"

REGISTER(PaintingBoardSection);

void PaintingBoardSection::Started() {
    if (!isDummy) StartRoutine(CollectPegs());
}

// Once all of them are there.
Routine PaintingBoardSection::CollectPegs() {
    co_await EndOfFrame();
    for (const auto& collider : Physics::Touching(*sectionCollider))
        if (auto peg = collider->Get<RegularPeg>(); peg && peg->canBeDull) AddMissing(_section, peg);
}
