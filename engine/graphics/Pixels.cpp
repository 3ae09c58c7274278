#include "engine/graphics/Pixels.h"

#include <png.h>

#include <cstring>
#include <stdexcept>

namespace {

[[noreturn]] void Fail(const std::filesystem::path& file, png_image& image) {
    std::string reason = image.message;
    png_image_free(&image);
    throw std::runtime_error(file.string() + ": " + reason);
}

png_image NewImage() {
    png_image image;
    std::memset(&image, 0, sizeof image);
    image.version = PNG_IMAGE_VERSION;
    return image;
}

}

Pixels ReadPng(const std::filesystem::path& file) {
    png_image image = NewImage();
    if (!png_image_begin_read_from_file(&image, file.c_str())) Fail(file, image);
    image.format = PNG_FORMAT_RGBA;
    Pixels pixels(int(image.width), int(image.height));
    if (!png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr)) Fail(file, image);
    return pixels;
}

void WritePng(const std::filesystem::path& file, const Pixels& pixels) {
    png_image image = NewImage();
    image.width = unsigned(pixels.width);
    image.height = unsigned(pixels.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    if (!png_image_write_to_file(&image, file.c_str(), 0, pixels.bytes.data(), 0, nullptr)) Fail(file, image);
}
