// Music from a score: a few instruments, and a hall for them to play in.
#pragma once

#include "tools/formats/sound.h"

#include <string_view>

namespace make {

enum class Instrument { strings, bass, harp, horn, drum, snare, tick };

// Time counts in beats, and pitch in half tones: 60 is the middle C.
class Score {
public:
    Score(float beatsPerMinute, int beats);

    void note(Instrument, float at, float length, int pitch, float level = 1);
    // Such as "D4:2 F4 -:0.5 Bb3:4": pitches or rests, each with its length unless that is 1.
    void tune(Instrument, float at, std::string_view notes, float level = 1);

    // In stereo. What sounds on after the last beat of a loop is heard at its beginning; otherwise
    // the piece is longer by its echo.
    enum class Ending { loops, diesAway };
    Samples perform(Ending) const;
    size_t samplesUpTo(float beat) const;  // of both channels

private:
    float secondsPerBeat_;
    int beats_;
    std::vector<float> wave_;
};

struct Song {
    std::string_view name;
    float lufs;  // see loudness.h
    Score score;
    int parts;  // of equal length
    Score::Ending ending;
};
std::vector<Song> composeSongs();
constexpr int pursuitPart = 8;  // of the fight, where its second tune begins
Score composeFight();
Score composeVictory();
Score composeCallToArms();  // before a fight
Score composeOverture();    // for the opening movie

}  // namespace make
