#pragma once

#include "engine/core/Math.h"
#include "engine/graphics/Pixels.h"

#include <unordered_map>

// Letters' distance fields on one page, four lying over each other in its colour channels.
class GlyphAtlas {
public:
    struct Place {
        Bounds area; // around the letter's origin, in shares of the letter size; empty for a space
        Bounds uv;   // the lower edge is `min`
        int channel = 0;
    };

    const int page; // number of the texture page it fills

    GlyphAtlas(int page, int width, int height) : page(page), pixels(width, height) {}

    const Place& Find(int face, unsigned glyph);

    const Pixels& Page() const { return pixels; }
    // The part of the page changed since the last call, in whole blocks of the smallest halving; empty without changes.
    struct Area {
        int left = 0, top = 0, right = 0, bottom = 0;
    };
    Area TakeChanged();
    // There was no room for a letter: begin with a new atlas in the next frame.
    bool Full() const { return full; }

private:
    Pixels pixels;
    std::unordered_map<uint64_t, Place> places;
    Area changed;
    int channel = 0, x = 0, y = 0, rowHeight = 0; // where the next letter goes
    bool full = false;

    Place Add(int face, unsigned glyph);
};
