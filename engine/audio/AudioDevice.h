#pragma once

#include "engine/audio/SoundClip.h"
#include "engine/audio/SoundGroup.h"

#include <functional>
#include <memory>
#include <mutex>

// The loudspeakers and the mixer behind them. Whoever wants to be heard has a Voice. A lost or missing loudspeaker is
// survived: sounds go on unheard, in step with the frames, until there is one again.
class AudioDevice {
public:
    // Headless never opens a loudspeaker: all sounds last as long as the frames that pass.
    enum class Output { Loudspeaker, Headless };

    explicit AudioDevice(Output output);
    ~AudioDevice();
    AudioDevice(const AudioDevice&) = delete;

    // Once a frame, with its length in real seconds (not slowed or stopped with the game).
    void Advance(float seconds);

    // Told from Advance when sound comes out of another device than before.
    std::function<void()> OutputChanged;

    // Mixes the next frames as pairs of left and right. The loudspeaker calls it on a thread of its own.
    void Mix(float* out, int frames, int rate);

private:
    friend class Voice;
    struct Loudspeaker;
    struct Sounding;
    struct Mixer;

    std::unique_ptr<Mixer> mixer;
    std::unique_ptr<Loudspeaker> loudspeaker;
};
