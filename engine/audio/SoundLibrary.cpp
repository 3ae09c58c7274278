#include "engine/audio/SoundLibrary.h"

#include "engine/core/Log.h"
#include "engine/storage/Files.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

SoundClipRef SoundLibrary::Find(const std::string& name) {
    SoundClipRef& clip = clips[name];
    if (clip) return clip;
    try {
        auto bytes = Files::Read(folder + "/" + name + ".ogg");
        if (!bytes) bytes = Files::Read(folder + "/" + name + ".wav");
        if (!bytes) throw std::runtime_error("there is no such file");
        clip = std::make_shared<SoundClip>(name, std::move(*bytes));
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
