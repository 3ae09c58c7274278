#include "engine/graphics/GlyphAtlas.h"

#include "engine/graphics/Fonts.h"
#include "engine/graphics/Texture.h"

#include <utility>

const GlyphAtlas::Place& GlyphAtlas::Find(int face, unsigned glyph) {
    auto [found, isNew] = places.try_emplace(uint64_t(face) << 32 | glyph);
    if (isNew) found->second = Add(face, glyph);
    return found->second;
}

GlyphAtlas::Place GlyphAtlas::Add(int face, unsigned glyph) {
    GlyphField field = Fonts::Get().Draw(face, glyph);
    if (!field.width || full) return {};
    // Letters fill whole blocks, so that halving the page mixes none with its neighbour.
    constexpr int Block = 1 << TextureHalvings;
    auto blocks = [](int length) { return (length + Block - 1) / Block * Block; };
    int width = blocks(field.width), height = blocks(field.height);
    if (x + width > pixels.width) {
        x = 0;
        y += rowHeight;
        rowHeight = 0;
    }
    if (y + height > pixels.height) {
        x = y = rowHeight = 0;
        channel++;
    }
    if (channel == 4 || width > pixels.width || height > pixels.height) {
        full = true;
        return {};
    }
    for (int row = 0; row < field.height; row++)
        for (int column = 0; column < field.width; column++)
            pixels.At(x + column, y + row)[channel] = field.values[size_t(row * field.width + column)];

    if (changed.right == 0) changed = {x, y, x, y};
    changed = {std::min(changed.left, x), std::min(changed.top, y), std::max(changed.right, x + width),
               std::max(changed.bottom, y + height)};
    Place place;
    Vec2 corner(float(field.left), float(field.top));
    place.area = {(corner - Vec2(0, float(field.height))) / GlyphSize,
                  (corner + Vec2(float(field.width), 0)) / GlyphSize};
    Vec2 page(float(pixels.width), float(pixels.height));
    place.uv.min = {float(x) / page.x, float(y + field.height) / page.y};
    place.uv.max = {float(x + field.width) / page.x, float(y) / page.y};
    place.channel = channel;
    x += width;
    rowHeight = std::max(rowHeight, height);
    return place;
}

GlyphAtlas::Area GlyphAtlas::TakeChanged() { return std::exchange(changed, {}); }
