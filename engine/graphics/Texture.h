#pragma once

#include "engine/graphics/Pixels.h"

#include <future>
#include <span>

// How often a texture is halved for small drawings. Neighbours on a page need 2^this pixels between them.
constexpr int TextureHalvings = 3;

// What sprites are cut from: a page of the game's pictures, pixels made in play, or the target of a view.
class Texture {
public:
    int width = 0, height = 0;
    int page = -1; // pages lie in one shared texture of the driver, so that they are drawn together
    bool target = false;
    bool used = false; // drawn since the start of the program

    Texture(std::filesystem::path file, int page);
    explicit Texture(Pixels pixels);
    Texture(int width, int height);

    // Straight alpha.
    Pixels Read() const;

    // The picture for the driver: premultiplied, followed by its halvings. Prepared on a thread of its own.
    void StartPreparing();
    bool Prepared() const;
    std::vector<Pixels> TakePrepared();

    // Names the driver gave, 0 for none.
    unsigned texture = 0, framebuffer = 0, stencil = 0;

private:
    std::filesystem::path file;
    Pixels made;
    std::future<std::vector<Pixels>> prepared;
};

// Averages blocks of 2 x 2; an odd last row or column is left out.
Pixels Halve(const Pixels& pixels);

namespace Sprites {

// All textures so far, pages first and in order.
std::span<const std::unique_ptr<Texture>> Textures();

}
