#include "tools/render/sounds/SoundFile.h"

#include <sndfile.hh>

#include <algorithm>
#include <stdexcept>

namespace {

void Write(SndfileHandle& file, const std::string& name, const Samples& samples) {
    // Whole files at once are too much for the encoder's stack.
    constexpr size_t most = 1 << 14;
    for (size_t at = 0; at < samples.size(); at += most) {
        auto count = sf_count_t(std::min(most, samples.size() - at));
        if (file.write(&samples[at], count) != count) throw std::runtime_error(name + " can't be written");
    }
}

}

void WriteSound(const std::string& file, const Stereo& sound, int rate) {
    SndfileHandle handle(file, SFM_WRITE, SF_FORMAT_WAV | SF_FORMAT_PCM_16, 1, rate);
    Samples middle(sound.Size());
    for (size_t i = 0; i < middle.size(); i++) middle[i] = 0.5f * (sound.left[i] + sound.right[i]);
    Write(handle, file, middle);
}

void WriteMusic(const std::string& file, const Stereo& sound, int rate, size_t loopStart) {
    SndfileHandle handle(file, SFM_WRITE, SF_FORMAT_OGG | SF_FORMAT_VORBIS, 2, rate);
    double quality = 0.15;
    handle.command(SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    handle.setString(SF_STR_COMMENT, ("loop " + std::to_string(loopStart)).c_str());
    Samples pairs;
    for (size_t i = 0; i < sound.Size(); i++) pairs.insert(pairs.end(), {sound.left[i], sound.right[i]});
    Write(handle, file, pairs);
}
