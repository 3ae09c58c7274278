#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// A sound file held in memory the way it is stored (plain 16-bit samples, or four bits a sample for music) and decoded
// block by block while it is heard.
class SoundClip {
public:
    struct Frame {
        int16_t left = 0, right = 0;
    };
    static constexpr int MaxBlockFrames = 1024;
    static constexpr int CodedBlockFrames = 1000, CodedBlockBytes = 32 + CodedBlockFrames * 21 / 20;

    // Takes the bytes of a .wav file; throws std::runtime_error when they are damaged.
    SoundClip(std::string name, std::vector<uint8_t> file);
    static std::shared_ptr<const SoundClip> Silence(std::string name, float seconds);

    const std::string& Name() const { return name; }
    float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }
    int Rate() const { return rate; }
    int64_t Frames() const { return frames; }
    // Where a looped clip goes on after its last frame.
    int64_t LoopStart() const { return loopStart; }

    int BlockFrames() const { return blockFrames; }
    // Writes the frames of one block, MaxBlockFrames at most.
    void Decode(int64_t block, Frame* out) const;

private:
    SoundClip() = default;
    void ReadFormat(size_t at, size_t size);

    std::string name;
    std::vector<uint8_t> bytes;
    size_t dataStart = 0;
    int64_t frames = 0, loopStart = 0;
    int rate = 0, channels = 0, blockFrames = 0, blockBytes = 0;
    bool compressed = false;
};

using SoundClipRef = std::shared_ptr<const SoundClip>;
