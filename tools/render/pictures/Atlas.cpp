#include "Atlas.h"
#include <algorithm>
#include <numeric>
#include <png.h>
#include <stdexcept>

std::vector<Place> Atlas::Add(const std::vector<Bitmap>& bitmaps) {
    std::vector<std::size_t> order(bitmaps.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return bitmaps[i].height; });
    std::vector<Place> places(bitmaps.size());
    for (std::size_t i : order) {
        places[i] = FindPlace(bitmaps[i]);
        Copy(bitmaps[i], places[i]);
    }
    return places;
}

Place Atlas::FindPlace(const Bitmap& bitmap) {
    int width = bitmap.width + 2 * PADDING, height = bitmap.height + 2 * PADDING;
    if (width > PAGE_SIZE || height > PAGE_SIZE) throw std::runtime_error("a picture is larger than a page");
    if (rowX + width > PAGE_SIZE || height > rowHeight) {
        rowY += rowHeight;
        rowX = rowHeight = 0;
    }
    if (pages.empty() || rowY + height > PAGE_SIZE) {
        pages.push_back({PAGE_SIZE, 0, {}});
        rowX = rowY = rowHeight = 0;
    }
    rowHeight = std::max(rowHeight, height);
    pages.back().height = rowY + rowHeight;
    pages.back().pixels.resize(PAGE_SIZE * pages.back().height);
    Place place{static_cast<int>(pages.size()) - 1, rowX + PADDING, rowY + PADDING};
    rowX += width;
    return place;
}

// Repeats the picture's border in the padding, so that tiles meet without a seam.
void Atlas::Copy(const Bitmap& bitmap, const Place& place) {
    for (int y = -PADDING; y < bitmap.height + PADDING; ++y)
        for (int x = -PADDING; x < bitmap.width + PADDING; ++x)
            pages[place.page].pixels[(place.y + y) * PAGE_SIZE + place.x + x] =
                bitmap.pixels[std::clamp(y, 0, bitmap.height - 1) * bitmap.width + std::clamp(x, 0, bitmap.width - 1)];
}

void WritePng(const Bitmap& bitmap, const std::string& file) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = bitmap.width;
    image.height = bitmap.height;
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    if (!png_image_write_to_file(&image, file.c_str(), 0, bitmap.pixels.data(), 0, nullptr))
        throw std::runtime_error("cannot write " + file + ": " + image.message);
}
