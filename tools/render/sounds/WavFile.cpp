#include "tools/render/sounds/WavFile.h"

#include "engine/audio/SampleCoder.h"
#include "engine/audio/SoundClip.h"

#include <cmath>
#include <fstream>
#include <stdexcept>

namespace {

using Bytes = std::vector<uint8_t>;

void Put(Bytes& bytes, int64_t value, int size) {
    for (int i = 0; i < size; i++) bytes.push_back(static_cast<uint8_t>(value >> (8 * i)));
}

void PutChunk(Bytes& bytes, const std::string& id, const Bytes& content) {
    for (char letter : id) bytes.push_back(static_cast<uint8_t>(letter));
    Put(bytes, static_cast<int64_t>(content.size()), 4);
    bytes.insert(bytes.end(), content.begin(), content.end());
    if (content.size() % 2) bytes.push_back(0);
}

Bytes Format(int kind, int channels, int rate, int blockBytes, int bits, int blockFrames) {
    Bytes format;
    Put(format, kind, 2);
    Put(format, channels, 2);
    Put(format, rate, 4);
    Put(format, static_cast<int64_t>(rate) * blockBytes / blockFrames, 4);
    Put(format, blockBytes, 2);
    Put(format, bits, 2);
    return format;
}

void Write(const std::string& file, const Bytes& chunks) {
    Bytes content{'W', 'A', 'V', 'E'}, all;
    content.insert(content.end(), chunks.begin(), chunks.end());
    PutChunk(all, "RIFF", content);
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(all.data()), static_cast<std::streamsize>(all.size()));
    if (!stream.flush()) throw std::runtime_error(file + " can't be written");
}

int Sample(float value) { return static_cast<int>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767)); }

struct Group {
    SampleCoder after;
    int scale = 0;
    std::array<uint8_t, SampleCoder::GroupFrames> codes{};
};

// Tries every scale and keeps the one that comes nearest. The one that served last time often wins and cuts short the
// others.
Group Encode(const SampleCoder& before, const int* wanted, int lastScale) {
    Group best;
    double bestError = std::numeric_limits<double>::max();
    constexpr int scales = static_cast<int>(SampleCoder::Scales.size());
    for (int tried = 0; tried < scales; tried++) {
        int scale = (lastScale + tried) % scales;
        Group group{before, scale, {}};
        double error = 0;
        for (int i = 0; i < SampleCoder::GroupFrames && error < bestError; i++) {
            int guess = group.after.Guess(), miss = wanted[i] - guess, sign = miss < 0 ? 8 : 0, code = sign;
            int size = SampleCoder::Scales[scale];
            while (code < sign + 7 && 64 * std::abs(miss) > size * std::abs(SampleCoder::Distances[code] +
                                                                            SampleCoder::Distances[code + 1]))
                code++;
            double off = wanted[i] - group.after.Next(guess, scale, code);
            error += off * off;
            group.codes[i] = static_cast<uint8_t>(code);
        }
        if (error < bestError) bestError = error, best = group;
    }
    return best;
}

}

void WritePlain(const std::string& file, const Stereo& sound, int rate) {
    Bytes samples, chunks;
    for (size_t i = 0; i < sound.Size(); i++) Put(samples, Sample(0.5f * (sound.left[i] + sound.right[i])), 2);
    PutChunk(chunks, "fmt ", Format(1, 1, rate, 2, 16, 1));
    PutChunk(chunks, "data", samples);
    Write(file, chunks);
}

void WriteCompressed(const std::string& file, const Stereo& sound, int rate, size_t loopStart) {
    constexpr int groupFrames = SampleCoder::GroupFrames;
    std::vector<int> sides[2];
    for (int side = 0; side < 2; side++) {
        for (float value : side ? sound.right : sound.left) sides[side].push_back(Sample(value));
        sides[side].resize((sound.Size() / SoundClip::CodedBlockFrames + 1) * SoundClip::CodedBlockFrames);
    }
    Bytes data;
    Group left, right;
    for (size_t start = 0; start < sides[0].size(); start += groupFrames) {
        if (start % SoundClip::CodedBlockFrames == 0)
            for (const SampleCoder& side : {left.after, right.after})
                for (const auto& numbers : {side.last, side.weights})
                    for (int16_t number : numbers) Put(data, number, 2);
        left = Encode(left.after, &sides[0][start], left.scale);
        right = Encode(right.after, &sides[1][start], right.scale);
        Put(data, left.scale | right.scale << 4, 1);
        for (int i = 0; i < groupFrames; i++) Put(data, left.codes[i] | right.codes[i] << 4, 1);
    }
    Bytes format = Format(0x4d55, 2, rate, SoundClip::CodedBlockBytes, 4, SoundClip::CodedBlockFrames);
    Bytes frames, loop, chunks;
    Put(frames, static_cast<int64_t>(sound.Size()), 4);
    for (int64_t value : {0, 0, 0, 60, 0, 0, 0, 1, 0, 0, 0}) Put(loop, value, 4);
    Put(loop, static_cast<int64_t>(loopStart), 4);
    Put(loop, static_cast<int64_t>(sound.Size()) - 1, 4);
    Put(loop, 0, 4);
    Put(loop, 0, 4);
    PutChunk(chunks, "fmt ", format);
    PutChunk(chunks, "fact", frames);
    PutChunk(chunks, "smpl", loop);
    PutChunk(chunks, "data", data);
    Write(file, chunks);
}
