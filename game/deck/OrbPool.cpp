#include "game/deck/OrbPool.h"

#include "game/foundation/ListExtensions.h"

#include <set>

REGISTER(OrbPool, DeckData);

std::vector<Ref<Object>> OrbPool::GetRandomOrbs(int numberOfOrbs) {
    if (_availableOrbs.empty()) _availableOrbs = AvailableOrbs;
    ListExtensions::Shuffle(_availableOrbs);
    return {_availableOrbs.begin(), _availableOrbs.begin() + numberOfOrbs};
}

void OrbPool::OnValidate() {
    std::set<uint64_t> known;
    for (auto& orb : AvailableOrbs)
        if (!known.insert(orb.Key()).second) return Log::Warning("Orb Pool " + name + " contains duplicate items.");
}
