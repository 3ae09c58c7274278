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
    auto steps = [](int length) { return (length + 3 * Padding - 1) / Padding; }; // with the distance on both sides
    int width = steps(bitmap.width), height = steps(bitmap.height);
    if (std::max(width, height) > Steps) throw std::runtime_error("a picture is larger than a page");
    auto freeFrom = [&](int x) { return *std::max_element(&_filled[x], &_filled[x] + width); };
    int x = 0, y = freeFrom(0);
    for (int other = 1; other + width <= Steps; other++)
        if (int higher = freeFrom(other); higher < y) x = other, y = higher;
    if (_pages.empty() || y + height > Steps) {
        _pages.push_back({PageSize, 0, {}});
        _filled.fill(0);
        x = y = 0;
    }
    std::fill_n(&_filled[x], width, y + height);
    Bitmap& page = _pages.back();
    page.height = std::max(page.height, (y + height) * Padding);
    page.pixels.resize(PageSize * page.height);
    return {int(_pages.size()) - 1, (x + 1) * Padding, (y + 1) * Padding};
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
