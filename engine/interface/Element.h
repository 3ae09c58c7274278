#pragma once

#include "engine/core/Component.h"
#include "engine/graphics/DrawList.h"

// What everything above an element makes of it.
struct Surroundings : DrawStyle {
    bool takesPointer = true;
};

// The base of what canvases lay out and draw. A canvas walks over the objects below it; only active and enabled
// elements count.
class Element : public Component {
    FIELDS(Element, Component)

public:
    virtual void LayOut() {}                // an object before its children
    virtual void LayOutAfterChildren() {}   // and once those have their sizes
    virtual void Surround(Surroundings&) {} // holds for its own object and everything below
};
