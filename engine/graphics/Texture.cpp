#include "engine/graphics/Texture.h"

#include "engine/core/Log.h"
#include "engine/graphics/OpenGL.h"

#include <algorithm>
#include <fstream>
#include <stdexcept>

namespace {

// A PNG file begins with its size: pages can be placed before they are read.
std::pair<int, int> ReadPngSize(const std::filesystem::path& file) {
    unsigned char head[24] = {};
    std::ifstream(file, std::ios::binary).read(reinterpret_cast<char*>(head), sizeof head);
    auto number = [&](int at) { return head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3]; };
    return {number(16), number(20)};
}

void Premultiply(Pixels& pixels) {
    for (size_t i = 0; i < pixels.bytes.size(); i += 4) {
        uint8_t* p = &pixels.bytes[i];
        unsigned alpha = p[3];
        if (alpha == 255) continue;
        for (int channel = 0; channel < 3; channel++) p[channel] = uint8_t((p[channel] * alpha * 257 + 32768) >> 16);
    }
}

// Averages blocks of 2 x 2; an odd last row or column is left out.
Pixels Halve(const Pixels& pixels) {
    Pixels half(std::max(1, pixels.width / 2), std::max(1, pixels.height / 2));
    for (int y = 0; y < half.height; y++) {
        const uint8_t* upper = pixels.At(0, std::min(2 * y, pixels.height - 1));
        const uint8_t* lower = pixels.At(0, std::min(2 * y + 1, pixels.height - 1));
        uint8_t* to = half.At(0, y);
        int next = pixels.width > 1 ? 4 : 0;
        for (int x = 0; x < half.width; x++, upper += 8, lower += 8, to += 4)
            for (int c = 0; c < 4; c++)
                to[c] = uint8_t((upper[c] + upper[c + next] + lower[c] + lower[c + next] + 2) / 4);
    }
    return half;
}

}

Texture::Texture(std::filesystem::path file) : kind(Kind::Page), file(std::move(file)) {
    auto [fileWidth, fileHeight] = ReadPngSize(this->file);
    width = std::max(fileWidth, 1);
    height = std::max(fileHeight, 1);
}

Texture::Texture(Pixels pixels)
    : width(pixels.width), height(pixels.height), kind(Kind::Made), made(std::move(pixels)) {}

Pixels Texture::Read() const {
    if (file.empty()) return made;
    try {
        return ReadPng(file);
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return Pixels(width, height);
    }
}

std::vector<Pixels> Texture::Prepare() const {
    std::vector<Pixels> levels;
    levels.push_back(Read());
    Premultiply(levels[0]);
    if (kind == Kind::Page)
        for (int i = 0; i < Halvings; i++) levels.push_back(Halve(levels.back()));
    return levels;
}

bool Texture::Prepared() const {
    return prepared.valid() && prepared.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

void Texture::UploadLevels(int bytes) {
    if (!driver.name) {
        driver.levels = prepared.valid() ? prepared.get() : Prepare();
        driver.name = NewTexture(int(driver.levels.size()), GL_RGBA8, width, height);
    }
    glBindTexture(GL_TEXTURE_2D, driver.name);
    while (driver.level < driver.levels.size() && bytes > 0) {
        const Pixels& level = driver.levels[driver.level];
        int rows = std::min(level.height - driver.row, bytes / (level.width * 4) + 1);
        glTexSubImage2D(GL_TEXTURE_2D, int(driver.level), 0, driver.row, level.width, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        level.At(0, driver.row));
        bytes -= rows * level.width * 4;
        driver.row += rows;
        if (driver.row < level.height) continue;
        driver.level++;
        driver.row = 0;
    }
    driver.complete = driver.level == driver.levels.size();
    if (driver.complete) driver.levels.clear();
}
