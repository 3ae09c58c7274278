#pragma once

#include "engine/Engine.h"

class DeckData;
class MapDataBattle;

// Leads from battle to battle in a fixed order, where no map does so.
class BattleCircuit : public Component {
    FIELDS(BattleCircuit, Component, battles, deck, background, frame, beginWhenEnabled, goOnWhenEnabled, wait)
    OPERATIONS(&BattleCircuit::Begin, &BattleCircuit::GoOn)

public:
    std::vector<Ref<MapDataBattle>> battles; // the first one again after the last
    Ref<DeckData> deck;                      // to begin with
    Ref<Object> background, frame;           // templates
    bool beginWhenEnabled = false, goOnWhenEnabled = false;
    float wait = 0; // seconds before it does

    void Begin(); // a new player
    void GoOn();  // the same one

    void Enabled() override;

private:
    Routine Lead();
    void Load(size_t number);
    static inline size_t _fought = 0;
};
