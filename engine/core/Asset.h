#pragma once

#include "engine/core/BoundEvent.h"

// Data that a designer sets and any number of objects share: one instance for each entry in content, which lives as
// long as the program.
class Asset : public Entity {
public:
    std::string name; // files refer to an asset by it
    virtual void Created() {}
    virtual bool MadeAtOnce() const { return false; } // before any text that relies on it is read
};
