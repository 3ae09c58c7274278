#include "engine/audio/SoundLibrary.h"

#include "engine/core/Log.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

SoundClipRef SoundLibrary::Find(const std::string& name) {
    SoundClipRef& clip = clips[name];
    if (clip) return clip;
    try {
        std::ifstream file(folder + "/" + name + ".wav", std::ios::binary);
        if (!file) throw std::runtime_error("there is no such file");
        std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
        clip = std::make_shared<SoundClip>(name, std::move(bytes));
    } catch (const std::runtime_error& error) {
        Log::Error("Sound " + name + ": " + error.what());
        clip = SoundClip::Silence(name, 0.1f);
    }
    return clip;
}

std::vector<std::string> SoundLibrary::Names() const {
    std::ifstream file(folder + "/index.txt");
    return {std::istream_iterator<std::string>(file), {}};
}
