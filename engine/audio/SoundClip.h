#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// A sound file held in memory the way it is stored. A SoundReader decodes it while it is heard.
class SoundClip {
public:
    // Takes the bytes of a file that libsndfile can read; throws std::runtime_error when they are damaged. Where a loop
    // goes on is the file's comment: "loop" and a frame.
    SoundClip(std::string name, std::vector<uint8_t> file);
    static std::shared_ptr<const SoundClip> Silence(std::string name, float seconds);

    const std::string& Name() const { return name; }
    float Length() const { return static_cast<float>(frames) / static_cast<float>(rate); }
    int Rate() const { return rate; }
    int64_t Frames() const { return frames; }
    // Where a looped clip goes on after its last frame.
    int64_t LoopStart() const { return loopStart; }

private:
    friend class SoundReader;
    SoundClip() = default;

    std::string name;
    std::vector<uint8_t> bytes; // none: silence
    int64_t frames = 0, loopStart = 0;
    int rate = 8000, channels = 0;
};

using SoundClipRef = std::shared_ptr<const SoundClip>;

struct OpenSound;

// Goes through one clip, fastest in order.
class SoundReader {
public:
    struct Frame {
        float left = 0, right = 0;
    };

    explicit SoundReader(SoundClipRef read);
    ~SoundReader();
    SoundReader(const SoundReader&) = delete;

    const Frame& operator[](int64_t frame);

private:
    static constexpr int64_t BlockFrames = 1024;

    SoundClipRef clip; // outlives the file
    std::unique_ptr<OpenSound> file;
    int64_t block = -1;
    std::array<Frame, BlockFrames> decoded;
};
