#pragma once

#include "tools/render/sounds/TextFile.h"

#include <cstdint>
#include <optional>

using Samples = std::vector<float>;

// A sound, or an instrument of the music, is made of layers:
//   play c5 e5         sounds only: its notes (without them c4), one every so many seconds, each held so long
//   every 0.08
//   held 0.1
//   loudness -13       decibels at its loudest moment
//   room 0.6 0.2       reverberation: seconds, share
//   layer sine         or triangle, saw, square, noise, crackle, pluck
//     fall 0.3         and whatever else Layer has by that name
//     lowpass 3000 0.1:800    at 0.1 seconds down to 800
// Instruments say instead with "around c4" where they sound best.

// One of the waves that make up an instrument.
struct Layer {
    enum class Wave { Sine, Triangle, Saw, Square, Noise, Crackle, Pluck };
    enum class FilterKind { Lowpass, Highpass, Bandpass };
    struct Filter {
        FilterKind kind;
        Curve frequency;
    };

    Wave wave = Wave::Sine;
    float ratio = 1;                                  // of its frequency to that of the note
    Curve pitch;                                      // half tones away from there
    float volume = 0;                                 // decibels
    float at = 0;                                     // seconds after the note begins
    float attack = 0.002f, fall = 0.3f;               // seconds to full loudness, and from there down by 60 decibels
    float sustain = 0, release = 0.1f;                // share kept while the note is held, seconds to silence after it
    float vibratoSpeed = 0, vibratoDepth = 0;         // times a second, half tones
    float tremoloSpeed = 0, tremoloDepth = 0;         // times a second, share of the loudness
    float bellRatio = 1, bellDepth = 0, bellFall = 1; // a second wave that shakes the phase: bells, wood, brass
    float width = 0.5f;                               // share of a square wave's period that is up
    float density = 50;                               // crackles a second
    float drive = 0;                                  // how hard it is pressed against a soft ceiling
    float resonance = 0.7f;
    std::vector<Filter> filters;

    // False when the line's first word means nothing here.
    bool Read(const TextLine& line);
    void AddTo(Samples& out, float frequency, float held, int rate, uint32_t seed) const;
};

class Instrument {
public:
    // Takes the lines that describe layers; the others come back in order.
    std::vector<TextLine> Read(const std::vector<TextLine>& lines);
    // One note, ringing out to its end. Held for that many seconds, where a layer has something to hold.
    Samples Play(float note, float held, int rate, uint32_t seed = 1) const;

private:
    std::vector<Layer> _layers;
};
