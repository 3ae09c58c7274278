#include "tools/render/sounds/Mixdown.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr float Tau = 6.2831853f;
constexpr float Quiet = -70;

float Factor(float decibels) { return std::pow(10.0f, decibels / 20); }

struct Biquad {
    float b0, b1, b2, a1, a2, x1 = 0, x2 = 0, y1 = 0, y2 = 0;

    float Next(float x) {
        float y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = x1, x1 = x, y2 = y1, y1 = y;
        return y;
    }

    // Ears hear the treble a little louder...
    static Biquad Treble(int rate) {
        float a = Factor(2), w = Tau * 1680 / float(rate), c = std::cos(w);
        float alpha = std::sin(w) / 2 / 0.707f, root = 2 * std::sqrt(a) * alpha, a0 = (a + 1) - (a - 1) * c + root;
        return {a * ((a + 1) + (a - 1) * c + root) / a0, -2 * a * ((a - 1) + (a + 1) * c) / a0,
                a * ((a + 1) + (a - 1) * c - root) / a0, 2 * ((a - 1) - (a + 1) * c) / a0,
                ((a + 1) - (a - 1) * c - root) / a0};
    }
    // ...and the deepest notes hardly at all.
    static Biquad NoRumble(int rate) {
        float w = Tau * 60 / float(rate), c = std::cos(w), alpha = std::sin(w), a0 = 1 + alpha;
        return {(1 + c) / 2 / a0, -(1 + c) / a0, (1 + c) / 2 / a0, -2 * c / a0, (1 - alpha) / a0};
    }
};

// The power of each tenth of a second.
std::vector<double> Powers(const Stereo& sound, int rate) {
    std::vector<double> powers(10 * sound.Size() / size_t(rate) + 1);
    for (const Samples* side : {&sound.left, &sound.right}) {
        Biquad treble = Biquad::Treble(rate), noRumble = Biquad::NoRumble(rate);
        for (size_t i = 0; i < side->size(); i++) {
            float value = noRumble.Next(treble.Next((*side)[i]));
            powers[10 * i / size_t(rate)] += 5.0 * value * value / rate;
        }
    }
    return powers;
}

float Decibels(double power) { return float(10 * std::log10(power + 1e-12)); }

}

void Stereo::Resize(size_t size) {
    left.resize(size);
    right.resize(size);
}

void Stereo::Add(const Samples& mono, size_t at, float gain, float pan) {
    if (Size() < at + mono.size()) Resize(at + mono.size());
    float leftGain = gain * std::sqrt(1 - pan), rightGain = gain * std::sqrt(1 + pan);
    for (size_t i = 0; i < mono.size(); i++) {
        left[at + i] += leftGain * mono[i];
        right[at + i] += rightGain * mono[i];
    }
}

Stereo Reverberate(const Stereo& dry, float seconds, int rate) {
    constexpr std::array<float, 8> lengths = {0.0297f, 0.0331f, 0.0371f, 0.0411f, 0.0437f, 0.0497f, 0.0533f, 0.0613f};
    std::array<Samples, 8> lines;
    std::array<float, 8> loss, dull{};
    std::array<size_t, 8> places{};
    for (size_t i = 0; i < 8; i++) {
        lines[i].resize(size_t(lengths[i] * float(rate)));
        loss[i] = Factor(-60 * lengths[i] / seconds);
    }
    Stereo wet;
    wet.Resize(dry.Size() + size_t(1.2f * seconds * float(rate)));
    for (size_t i = 0; i < wet.Size(); i++) {
        float in[2] = {i < dry.Size() ? dry.left[i] : 0, i < dry.Size() ? dry.right[i] : 0}, sum = 0;
        std::array<float, 8> out;
        for (size_t n = 0; n < 8; n++) {
            dull[n] += 0.55f * (lines[n][places[n]] - dull[n]);
            sum += out[n] = loss[n] * dull[n];
        }
        for (size_t n = 0; n < 8; n++) {
            // Every line hears all others, so that single echoes soon melt together.
            lines[n][places[n]] = in[n % 2] + out[n] - sum / 4;
            places[n] = (places[n] + 1) % lines[n].size();
        }
        wet.left[i] = 0.5f * (out[0] - out[2] + out[4] - out[6]);
        wet.right[i] = 0.5f * (out[1] - out[3] + out[5] - out[7]);
    }
    return wet;
}

Stereo Echo(const Stereo& dry, float delaySeconds, float strength, int rate) {
    size_t delay = size_t(delaySeconds * float(rate));
    size_t repeats = size_t(std::log(0.001f) / std::log(strength)) + 1;
    Stereo wet;
    wet.Resize(dry.Size() + delay * repeats);
    float dullLeft = 0, dullRight = 0;
    for (size_t i = delay; i < wet.Size(); i++) {
        size_t before = i - delay;
        float in = before < dry.Size() ? 0.5f * (dry.left[before] + dry.right[before]) : 0;
        dullLeft += 0.5f * (in + strength * wet.right[before] - dullLeft);
        dullRight += 0.5f * (strength * wet.left[before] - dullRight);
        wet.left[i] = dullLeft;
        wet.right[i] = dullRight;
    }
    return wet;
}

float LoudestMoment(const Stereo& sound, int rate) {
    std::vector<double> powers = Powers(sound, rate);
    return Decibels(*std::max_element(powers.begin(), powers.end()));
}

float MeanLoudness(const Stereo& sound, int rate) {
    double sum = 0;
    int count = 0;
    for (double power : Powers(sound, rate)) {
        if (Decibels(power) < Quiet) continue;
        sum += power;
        count++;
    }
    return Decibels(count ? sum / count : 0);
}

void Scale(Stereo& sound, float decibels) {
    for (Samples* side : {&sound.left, &sound.right})
        for (float& sample : *side) sample *= Factor(decibels);
}

void TamePeaks(Stereo& sound, int rate) {
    constexpr float ceiling = 0.89f;
    // Turning down starts a moment before the peak and lets go slowly after it.
    size_t ahead = size_t(rate) / 250;
    std::vector<float> gains(sound.Size(), 1.0f);
    for (size_t i = 0; i < sound.Size(); i++)
        gains[i] = ceiling / std::max({ceiling, std::abs(sound.left[i]), std::abs(sound.right[i])});
    float release = 1 / (0.08f * float(rate)), gain = 1;
    for (float& each : gains) each = gain = std::min(each, gain + release * (1 - gain));
    gain = 1;
    for (size_t i = gains.size(); i-- > 0;) gains[i] = gain = std::min(gains[i], gain + 1 / float(ahead));
    for (size_t i = 0; i < sound.Size(); i++) {
        sound.left[i] *= gains[i];
        sound.right[i] *= gains[i];
    }
}

void Trim(Stereo& sound, int rate) {
    float peak = 0;
    size_t end = 0;
    for (size_t i = 0; i < sound.Size(); i++)
        peak = std::max({peak, std::abs(sound.left[i]), std::abs(sound.right[i])});
    for (size_t i = 0; i < sound.Size(); i++)
        if (std::max(std::abs(sound.left[i]), std::abs(sound.right[i])) > peak * Factor(-54)) end = i + 1;
    sound.Resize(end);
    size_t fade = std::min(end, size_t(rate) / 50);
    for (size_t i = 0; i < fade; i++) {
        float gain = float(i) / float(fade);
        sound.left[end - 1 - i] *= gain;
        sound.right[end - 1 - i] *= gain;
    }
}
