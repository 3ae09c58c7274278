#include "engine/audio/SoundClip.h"

#include "engine/audio/SampleCoder.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace {

// Format numbers. The second is our own: other programs can't play these files.
constexpr int PlainSamples = 1, CodedMusic = 0x4d55;

uint32_t Number(const uint8_t* bytes, int size) {
    uint32_t value = 0;
    for (int i = 0; i < size; i++) value |= static_cast<uint32_t>(bytes[i]) << (8 * i);
    return value;
}

int16_t Sample(const uint8_t* bytes) { return static_cast<int16_t>(Number(bytes, 2)); }

}

SoundClip::SoundClip(std::string name, std::vector<uint8_t> file) : name(std::move(name)), bytes(std::move(file)) {
    if (bytes.size() < 12 || std::memcmp(&bytes[0], "RIFF", 4) != 0 || std::memcmp(&bytes[8], "WAVE", 4) != 0)
        throw std::runtime_error("this is no .wav file");
    size_t dataSize = 0, size = 0;
    int64_t statedFrames = -1;
    for (size_t at = 12; at + 8 <= bytes.size(); at += 8 + size + size % 2) {
        const uint8_t* chunk = &bytes[at];
        size = Number(chunk + 4, 4);
        if (size > bytes.size() - at - 8) throw std::runtime_error("the file ends too early");
        auto is = [&](const char* id, size_t least) { return std::memcmp(chunk, id, 4) == 0 && size >= least; };
        if (is("fmt ", 16)) ReadFormat(at + 8, size);
        if (is("fact", 4)) statedFrames = Number(chunk + 8, 4);
        if (is("smpl", 60)) loopStart = Number(chunk + 8 + 44, 4);
        if (is("data", 0)) dataStart = at + 8, dataSize = size;
    }
    if (!rate || !dataStart) throw std::runtime_error("the format or the samples are missing");
    frames = static_cast<int64_t>(dataSize / blockBytes) * blockFrames;
    if (!compressed) frames = static_cast<int64_t>(dataSize / (2 * channels));
    if (compressed && statedFrames >= 0) frames = std::min(frames, statedFrames);
    if (loopStart >= frames) loopStart = 0;
}

void SoundClip::ReadFormat(size_t at, size_t size) {
    uint32_t format = Number(&bytes[at], 2), bits = Number(&bytes[at + 14], 2);
    channels = static_cast<int>(Number(&bytes[at + 2], 2));
    rate = static_cast<int>(Number(&bytes[at + 4], 4));
    compressed = format == CodedMusic;
    if (channels < (compressed ? 2 : 1) || channels > 2 || rate < 1000 || rate > 192000 || size < 16 ||
        !((format == PlainSamples && bits == 16) || (compressed && bits == 4)))
        throw std::runtime_error("samples of this kind can't be played");
    if (compressed) {
        blockFrames = CodedBlockFrames;
        blockBytes = CodedBlockBytes;
    } else {
        blockFrames = MaxBlockFrames;
        blockBytes = blockFrames * channels * 2;
    }
}

std::shared_ptr<const SoundClip> SoundClip::Silence(std::string name, float seconds) {
    std::shared_ptr<SoundClip> clip(new SoundClip);
    clip->name = std::move(name);
    clip->rate = 8000;
    clip->channels = 1;
    clip->blockFrames = MaxBlockFrames;
    clip->blockBytes = 2 * MaxBlockFrames;
    clip->frames = static_cast<int64_t>(seconds * 8000);
    clip->bytes.resize(2 * clip->frames);
    return clip;
}

void SoundClip::Decode(int64_t block, Frame* out) const {
    const uint8_t* data = &bytes[dataStart + block * blockBytes];
    auto set = [&](int frame, int channel, int sample) {
        if (channel == 0) out[frame].left = static_cast<int16_t>(sample);
        if (channel == 1 || channels == 1) out[frame].right = static_cast<int16_t>(sample);
    };
    int scales = 0;
    if (!compressed) {
        int count = static_cast<int>(std::min<int64_t>(blockFrames, frames - block * blockFrames));
        for (int i = 0; i < count; i++)
            for (int channel = 0; channel < channels; channel++)
                set(i, channel, Sample(data + 2 * (i * channels + channel)));
        return;
    }
    // A block begins with what the coders of both sides know; then a group's scales and one byte for each of its
    // frames.
    std::array<SampleCoder, 2> sides;
    for (SampleCoder& side : sides)
        for (auto* numbers : {&side.last, &side.weights})
            for (int16_t& number : *numbers) number = Sample(data), data += 2;
    for (int i = 0; i < blockFrames; i++) {
        if (i % SampleCoder::GroupFrames == 0) scales = *data++;
        int codes = *data++;
        out[i] = {sides[0].Next(scales & 15, codes & 15), sides[1].Next(scales >> 4, codes >> 4)};
    }
}
