#pragma once

#include "engine/Engine.h"

// Orbs to choose from.
class OrbPool : public Asset {
    FIELDS(OrbPool, Asset, AvailableOrbs)

public:
    std::vector<Ref<Object>> AvailableOrbs;                   // templates
    std::vector<Ref<Object>> GetRandomOrbs(int numberOfOrbs); // all different
    void OnValidate() override;

private:
    std::vector<Ref<Object>> _availableOrbs; // as last shuffled
};

// The orbs of a deck.
class DeckData : public Asset {
    FIELDS(DeckData, Asset, Balls)

public:
    std::vector<Ref<Object>> Balls; // templates
};
