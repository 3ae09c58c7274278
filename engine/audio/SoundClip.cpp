#include "engine/audio/SoundClip.h"

#include "engine/audio/Adpcm.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace {

constexpr int PlainSamples = 1, FourBitSamples = 0x11;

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
    compressed = format == FourBitSamples;
    if (channels < 1 || channels > 2 || rate < 1000 || rate > 192000 || size < 16 ||
        !((format == PlainSamples && bits == 16) || (compressed && bits == 4)))
        throw std::runtime_error("samples of this kind can't be played");
    if (compressed) {
        blockBytes = static_cast<int>(Number(&bytes[at + 12], 2));
        blockFrames = 1 + (blockBytes / channels - 4) * 2;
        if (blockBytes % (4 * channels) != 0 || blockFrames < 9 || blockFrames > MaxBlockFrames)
            throw std::runtime_error("blocks of this length can't be played");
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
    if (!compressed) {
        int count = static_cast<int>(std::min<int64_t>(blockFrames, frames - block * blockFrames));
        for (int i = 0; i < count; i++)
            for (int channel = 0; channel < channels; channel++)
                set(i, channel, Sample(data + 2 * (i * channels + channel)));
        return;
    }
    // A block begins with the first sample of each channel; then come eight samples of one channel, eight of the other.
    for (int channel = 0; channel < channels; channel++) {
        const uint8_t* start = data + 4 * channel;
        AdpcmState state{Sample(start), std::min<int>(start[2], 88)};
        set(0, channel, state.sample);
        for (int i = 0; i < blockFrames - 1; i++) {
            const uint8_t* codes = start + 4 * channels * (1 + i / 8);
            set(1 + i, channel, state.Apply(codes[i % 8 / 2] >> (i % 2 * 4) & 15));
        }
    }
}
