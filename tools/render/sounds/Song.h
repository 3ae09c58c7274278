#pragma once

#include "tools/render/sounds/Chord.h"
#include "tools/render/sounds/Mixdown.h"

#include <map>

// A piece of music as notes:
//   instrument tune ocarina volume -2 pan 0.2   a name of its own for a file in instruments/
//   section A                                   rows of bars that sound together; short rows start over
//   chords | Dm7 G7 | Cmaj7 |
//   tune   | a4 - . f4 | [e4 d4] c4! . . |      what stands in a bar shares its time equally, so does a bracket
//   section B A                                 begins with the rows of A; rows written here replace theirs
//   bell   = tune                               plays another's row
//   song A A B                                  the sections in the order in which they are played
// Instead of notes: . silence, - hold on, x the instrument's own note, c the whole chord, ^2 its second note from
// below, 1 3 5 8 degrees above the chord's bass, c4+e4 notes together, % the bar before.
// After a note: ! loud, ? soft, ' an octave up, a comma an octave down.
class Song {
public:
    explicit Song(const std::vector<TextLine>& lines);
    void Render(const std::string& file) const;

private:
    struct Part {
        Instrument instrument;
        float volume = 0, pan = 0, room = 0.15f, echo = 0; // decibels, -1 to 1, and shares that go to the effects
        int around = 60;
        int shift = 0;
    };
    struct Note {
        const Part* part;
        float start, length; // in beats
        int pitch;
        float volume;
    };
    struct Row {
        std::string part;
        TextLine line;
        std::vector<std::vector<std::string>> bars;
    };
    using Section = std::vector<Row>;
    struct Harmony {
        float start;
        Chord chord;
    };

    void ReadPart(const TextLine& line);
    Row ReadRow(const TextLine& line, const Section& section) const;
    void AddSection(const Section& section);
    template <class Function>
    void Divide(const TextLine& line, const std::vector<std::string>& words, float start, float length,
                Function&& function) const;
    void AddNotes(const TextLine& line, const Part& part, const std::string& word, float start, float length,
                  const std::vector<Harmony>& harmonies);
    float Seconds(float beat) const;
    float Calibration(const Part& part) const;

    std::map<std::string, Part> _parts;
    std::vector<Note> _notes;
    float _tempo = 110, _beats = 4, _swing = 0.5f, _loudness = -16, _roomSeconds = 1.6f, _echoBeats = 0.75f,
          _echoStrength = 0.4f;
    float _end = 0;
    bool _loops = false;
};
