#include "Atlas.h"
#include <algorithm>
#include <numeric>
#include <png.h>
#include <stdexcept>

std::vector<Place> Atlas::Add(const std::vector<Bitmap>& bitmaps) {
    std::vector<size_t> order(bitmaps.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return bitmaps[i].height; });
    std::vector<Place> places(bitmaps.size());
    for (size_t i : order) {
        places[i] = FindPlace(bitmaps[i]);
        Copy(bitmaps[i], places[i]);
    }
    return places;
}

Place Atlas::FindPlace(const Bitmap& bitmap) {
    auto roundUp = [](int length) { return (length + Padding - 1) / Padding * Padding; };
    int width = roundUp(bitmap.width + 2 * Padding), height = roundUp(bitmap.height + 2 * Padding);
    if (width > PageSize || height > PageSize) throw std::runtime_error("a picture is larger than a page");
    if (_rowX + width > PageSize || height > _rowHeight) {
        _rowY += _rowHeight;
        _rowX = _rowHeight = 0;
    }
    if (_pages.empty() || _rowY + height > PageSize) {
        _pages.push_back({PageSize, 0, {}});
        _rowX = _rowY = _rowHeight = 0;
    }
    _rowHeight = std::max(_rowHeight, height);
    _pages.back().height = _rowY + _rowHeight;
    _pages.back().pixels.resize(PageSize * _pages.back().height);
    Place place{int(_pages.size()) - 1, _rowX + Padding, _rowY + Padding};
    _rowX += width;
    return place;
}

// Repeats the picture's border in the padding, so that tiles meet without a seam.
void Atlas::Copy(const Bitmap& bitmap, const Place& place) {
    for (int y = -Padding; y < bitmap.height + Padding; y++)
        for (int x = -Padding; x < bitmap.width + Padding; x++)
            _pages[place.page].pixels[(place.y + y) * PageSize + place.x + x] =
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
