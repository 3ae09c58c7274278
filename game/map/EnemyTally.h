#pragma once

#include "engine/Engine.h"

// The enemies that fell, and what they left, since the run was last saved. The next save tells the bestiary.
class EnemyTally {
public:
    void OnEnemyKilled(const std::string& locKey) { _killed[locKey]++; }
    void OnEnemyCardDropped(const std::string& locKey);
    void OnEnemyLootDropped(const std::string& locKey);
    bool HasEnemyDroppedCardThisBattle(const std::string& locKey) const { return _withCard.Contains(locKey); }
    void SaveBestiary();

private:
    OrderedMap<std::string, int> _killed, _withLoot, _withCard; // by the enemies' keys
};
