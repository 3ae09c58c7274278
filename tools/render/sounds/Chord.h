#pragma once

#include "tools/render/sounds/TextFile.h"

#include <array>

// A chord by its usual name: C, F#m7, Bbmaj7, Dm7b5, Gsus4, A7/E.
class Chord {
public:
    Chord(const TextLine& line, const std::string& name);

    // The note on that degree of the chord's scale (1 the bass, 3 the third, 8 the octave), the root being the one
    // nearest to a given note.
    int Degree(int degree, int around) const;
    // All notes of the chord near a given one, moving as little as possible from those of the chord before.
    std::vector<int> Voices(const std::vector<int>& before, int around) const;

private:
    int _root = 0, _bass = 0;
    std::array<int, 7> _scale = {0, 2, 4, 5, 7, 9, 11};
    std::vector<int> _degrees = {1, 3, 5};
};
