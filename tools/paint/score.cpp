#include "tools/paint/score.h"

#include "base/text.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

namespace make {
namespace {

constexpr float turn = 2 * std::numbers::pi_v<float>, echoSeconds = 4.5f;

// A sum of overtones, each weaker than the one before by `fall`, with an envelope and some noise.
struct Timbre {
    float level, attack, decay, release;  // seconds; a decay of 0 holds the note
    int overtones;
    float fall, dulling;  // how fast the overtones die away, a second
    float detune;         // between the channels
    float drop = 0;       // the pitch begins so much higher
    float noise = 0;
};
constexpr Timbre timbres[] = {
    {0.036f, 0.7f, 0, 1.1f, 7, 0.62f, 0, 0.0028f},            // strings
    {0.13f, 0.012f, 1.1f, 0.07f, 6, 0.55f, 1.6f, 0},          // bass
    {0.07f, 0.004f, 0.55f, 0.5f, 5, 0.45f, 2.5f, 0.0012f},    // harp
    {0.075f, 0.07f, 0, 0.22f, 8, 0.6f, 0.06f, 0.0009f},       // horn
    {0.3f, 0.002f, 0.17f, 0.2f, 2, 0.3f, 8, 0, 1.1f, 0.04f},  // drum
    {0.09f, 0.001f, 0.06f, 0.1f, 1, 0, 0, 0, 0.4f, 0.8f},     // snare
    {0.028f, 0.001f, 0.018f, 0.03f, 0, 0, 0, 0, 0, 1},        // tick
};

int pitchOf(std::string_view name) {
    constexpr int halfTones[] = {9, 11, 0, 2, 4, 5, 7};
    const int accidental = name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
    return halfTones[name[0] - 'A'] + accidental + 12 * (name.back() - '0' + 1);
}

float overtonesAt(const Timbre& timbre, float phase, float seconds) {
    const float fall = timbre.fall * std::exp(-timbre.dulling * seconds);
    const float twiceCosine = 2 * std::cos(turn * phase);
    float sum = 0, weight = 1, before = 0, sine = std::sin(turn * phase);
    for (int overtone = 0; overtone < timbre.overtones; ++overtone, weight *= fall) {
        sum += weight * sine;
        before = std::exchange(sine, twiceCosine * sine - before);
    }
    return sum;
}

// Four damped echoes for each channel, which feed themselves.
std::vector<float> inHall(std::vector<float> wave) {
    const std::vector<float> dry = wave;
    for (size_t channel = 0; channel < 2; ++channel)
        for (const size_t length : {1687u, 2053u, 2591u, 3163u}) {
            std::vector<float> line(length + 97 * channel);
            float soft = 0;
            for (size_t i = channel, at = 0; i < dry.size(); i += 2, at = (at + 1) % line.size()) {
                soft += (line[at] - soft) * 0.45f;
                line[at] = dry[i ^ (length >> 1 & 1)] + soft * 0.7f;
                wave[i] += soft * 0.11f;
            }
        }
    return wave;
}

}  // namespace

Score::Score(float beatsPerMinute, int beats)
    : secondsPerBeat_(60 / beatsPerMinute),
      beats_(beats),
      wave_(samplesUpTo(float(beats) + echoSeconds / secondsPerBeat_)) {}

size_t Score::samplesUpTo(float beat) const {
    return 2 * static_cast<size_t>(beat * secondsPerBeat_ * sampleRate);
}

void Score::note(Instrument instrument, float at, float length, int pitch, float level) {
    const Timbre& timbre = timbres[static_cast<size_t>(instrument)];
    const float held = length * secondsPerBeat_;
    const float hertz = 440 * std::exp2(float(pitch - 69) / 12);
    const size_t first = samplesUpTo(at);
    const size_t end =
        std::min(first + 2 * size_t((held + timbre.release) * sampleRate), wave_.size());
    float phases[2] = {};
    auto random = static_cast<uint32_t>(first);
    for (size_t i = first; i < end; ++i) {
        const float seconds = float((i - first) / 2) / sampleRate;
        const float leaving = std::clamp(1 - (seconds - held) / timbre.release, 0.0f, 1.0f);
        const float envelope = std::min(seconds / timbre.attack, 1.0f) * leaving * leaving *
                               (timbre.decay > 0 ? std::exp(-seconds / timbre.decay) : 1);
        float& phase = phases[i % 2];
        phase += hertz * (1 + (i % 2 ? timbre.detune : -timbre.detune)) *
                 (1 + timbre.drop * std::exp(-seconds * 35)) / sampleRate;
        phase -= std::floor(phase);
        random = random * 1664525u + 1013904223u;
        const float hiss = float(random >> 16) / 32768 - 1;
        wave_[i] +=
            level * timbre.level * envelope *
            ((1 - timbre.noise) * overtonesAt(timbre, phase, seconds) + timbre.noise * hiss);
    }
}

void Score::tune(Instrument instrument, float at, std::string_view notes, float level) {
    for (const std::string_view word : textSplit(notes, ' ')) {
        const size_t colon = word.find(':');
        const float length =
            colon == word.npos ? 1 : std::stof(std::string(word.substr(colon + 1)));
        if (word[0] != '-')
            note(instrument, at, length * 0.92f, pitchOf(word.substr(0, colon)), level);
        at += length;
    }
}

Samples Score::perform(Ending ending) const {
    std::vector<float> wave = inHall(wave_);
    if (ending == Ending::loops) {
        const size_t length = samplesUpTo(float(beats_));
        for (size_t i = length; i < wave.size(); ++i) wave[i % length] += wave[i];
        wave.resize(length);
    }
    Samples samples;
    for (const float value : wave)
        samples.push_back(static_cast<int16_t>(std::tanh(value) * 24000));
    return samples;
}

// --- The songs. All are in D, so that any can follow any other. ---------------------------------

namespace {

using enum Instrument;

struct Chord {
    int root, third;  // the root in the bass's octave
};
constexpr Chord Dm{38, 3}, D{38, 4}, F{41, 4}, Gm{43, 3}, G{43, 4}, A{33, 4}, Am{33, 3}, Bb{34, 4},
    C{36, 4}, Eb{39, 4};

// The chord's notes, each in the octave from `lowest` up.
std::array<int, 3> voicing(Chord chord, int lowest) {
    std::array<int, 3> notes{chord.root, chord.root + chord.third, chord.root + 7};
    for (int& note : notes) note = lowest + (note - lowest + 120) % 12;
    std::ranges::sort(notes);
    return notes;
}

void holdChord(Score& score, float at, float length, Chord chord, float level = 1) {
    for (const int pitch : voicing(chord, 55)) score.note(strings, at, length, pitch, level);
    score.note(strings, at, length, chord.root + 12, level);
}

void breakChord(Score& score, float at, float length, float step, Chord chord, float level) {
    const auto notes = voicing(chord, 62);
    const int order[] = {notes[0], notes[1], notes[2], notes[0] + 12, notes[2], notes[1]};
    for (int i = 0; float(i) * step < length; ++i)
        score.note(harp, at + float(i) * step, 2 * step, order[i % 6],
                   i % 4 ? 0.7f * level : level);
}

template <class Bar>
void eachBar(std::initializer_list<Chord> chords, Bar bar) {
    for (float at = 0; const Chord chord : chords) bar(std::exchange(at, at + 4), chord);
}

constexpr std::string_view theme =
    "D4:1.5 A4:0.5 A4:2 Bb4:1.5 A4:0.5 F4:2 A4:1.5 G4:0.5 F4 C4 E4:4";
constexpr std::string_view answer = "D4:1.5 A4:0.5 A4 D5 D5:1.5 C5:0.5 Bb4:2 G4 Bb4 D5 Bb4 A4:4";

void march(Score& score, float at, Chord chord, bool withDrums) {
    holdChord(score, at, 4, chord);
    score.note(bass, at, 2.5f, chord.root);
    score.note(bass, at + 3, 1, chord.root, 0.6f);
    breakChord(score, at, 4, 0.5f, chord, 0.6f);
    if (withDrums)
        for (const float beat : {0.0f, 2.5f, 3.0f})
            score.note(drum, at + beat, 0.5f, 38, beat ? 0.4f : 0.8f);
}

Score title() {
    Score score(84, 64);
    eachBar({Dm, Bb, F, C, Dm, Bb, F, C, Dm, Bb, Gm, A, Bb, F, Gm, A},
            [&](float at, Chord chord) { march(score, at, chord, at >= 16 && at < 48); });
    score.tune(horn, 16, theme);
    score.tune(horn, 32, answer);
    score.tune(harp, 48, "F5:2 D5:2 C5:2 A4:2 Bb4:2 D5:2 C#5:4");
    return score;
}

Score calm() {
    Score score(66, 48);
    eachBar({Dm, Dm, Bb, F, Gm, Dm, C, Am, Bb, F, G, Am}, [&](float at, Chord chord) {
        holdChord(score, at, 4, chord, 0.7f);
        score.note(bass, at, 4, chord.root, 0.5f);
        if (int(at) % 16 >= 8) breakChord(score, at, 3, 0.5f, chord, 0.4f);
    });
    score.tune(harp, 1,
               "D5:1.5 A5:2.5 G5 F5:2 -:9 Bb4:1.5 D5:2.5 E5 F5:2 -:9 F5:1.5 D5:2.5 C5 A4:2", 0.7f);
    return score;
}

constexpr float fightBeats = 64, pursuitBeats = 80;

void addFight(Score& score) {
    eachBar({Dm, Dm, Bb, C, Dm, Dm, Eb, C, Dm, Bb, F, C, Gm, Bb, A, A}, [&](float at, Chord chord) {
        holdChord(score, at, 4, chord, 0.8f);
        for (int eighth = 0; eighth < 8; ++eighth) {
            const float beat = at + float(eighth) / 2;
            const bool stressed = eighth % 3 == 0;
            score.note(bass, beat, 0.35f, chord.root + (eighth == 7 ? 12 : 0), stressed ? 1 : 0.6f);
            score.note(tick, beat, 0.1f, 0, eighth % 2 ? 1 : 0.6f);
            if (stressed) score.note(drum, beat, 0.4f, 36, 0.8f);
        }
        for (const float beat : {1.0f, 3.0f}) score.note(snare, at + beat, 0.3f, 55);
        if (at >= 16) breakChord(score, at, 4, 0.25f, chord, 0.45f);
    });
    score.tune(horn, 8, "Bb3:1.5 D4:1.5 F4 E4:4 -:8 G4:1.5 Eb4:1.5 Bb3 C4:4", 0.9f);
    score.tune(horn, 32, theme);
    score.tune(horn, 48, "G4:1.5 Bb4:1.5 D5 D5:1.5 Bb4:1.5 F4 E4:1.5 A4:1.5 C#5 E5:4");
}

// Heavier, and with a longer breath.
void addPursuit(Score& score, float from) {
    eachBar({Dm, Dm, Dm, Dm, Gm, Gm, Dm, Dm, Eb, Eb, Bb, C, Dm, C, Bb, A, Gm, Bb, A, A},
            [&](float bar, Chord chord) {
                const float at = from + bar;
                holdChord(score, at, 4, chord, 0.9f);
                for (const float beat : {0.0f, 0.75f, 1.5f, 2.0f, 2.75f, 3.5f}) {
                    const bool stressed = beat == 0 || beat == 2;
                    score.note(bass, at + beat, 0.4f, chord.root + (beat == 3.5f ? 12 : 0),
                               stressed ? 1 : 0.65f);
                    score.note(tick, at + beat, 0.1f, 0);
                }
                for (const float beat : {0.0f, 0.5f, 2.75f})
                    score.note(drum, at + beat, 0.5f, 34, beat > 0 ? 0.6f : 1);
                score.note(snare, at + 2, 0.3f, 52, 1.2f);
                if (bar >= 32) breakChord(score, at, 4, 1.0f / 3, chord, 0.5f);
            });
    score.tune(horn, from + 16, "G4:3 Bb4 A4:2 G4:2 F4:3 D4 E4:2 F4:2", 0.9f);
    score.tune(horn, from + 32, "G4:3 Bb4 Eb5:4 D5:3 Bb4 C5:4");
    score.tune(horn, from + 48, "D5:1.5 A4:1.5 F4 E4:1.5 G4:1.5 C5 Bb4:2 D5:2 C#5:4");
    score.tune(horn, from + 64, "Bb4:1.5 G4:1.5 D5 F5:1.5 D5:1.5 Bb4 A4:4 C#5:2 E5:2");
}

Score battle() {
    Score score(132, int(fightBeats + pursuitBeats));
    addFight(score);
    addPursuit(score, fightBeats);
    return score;
}

// The fanfare, and a quiet end for those who stay.
Score victory() {
    Score score(120, 32);
    eachBar({Bb, C, D, D}, [&](float at, Chord chord) { march(score, at, chord, at < 12); });
    score.tune(horn, 0, "D4:1.5 F4:0.5 Bb4:2 E4:1.5 G4:0.5 C5:2 D5:6", 1.2f);
    score.tune(horn, 8, "F#4:6");
    float at = 16;
    for (const Chord chord : {G, Bb, D, D}) {
        holdChord(score, at, 4, chord, 0.8f);
        score.note(bass, at, 4, chord.root, 0.6f);
        breakChord(score, at, at < 28 ? 4 : 1, 0.5f, chord, 0.5f);
        at += 4;
    }
    score.tune(harp, 16, "B4:1.5 D5:0.5 G5:2 F5:1.5 D5:0.5 Bb4:2 A4:2 D5:6");
    return score;
}

Score defeat() {
    Score score(84, 12);
    eachBar({Gm, Eb, Dm}, [&](float at, Chord chord) {
        holdChord(score, at, 4, chord);
        score.note(bass, at, 4, chord.root, 0.8f);
        score.note(drum, at, 1, 33, 0.6f);
    });
    score.tune(horn, 0, "Bb4:1.5 A4:0.5 G4:2 G4:1.5 F4:0.5 Eb4:2 D4:4", 0.7f);
    return score;
}

}  // namespace

std::vector<Song> composeSongs() {
    using enum Score::Ending;
    return {{"title", -17.5f, title(), 8, loops},
            {"calm", -24, calm(), 12, loops},
            {"fight", -18.5f, battle(), 18, loops},
            {"victory", -18.5f, victory(), 1, diesAway},
            {"defeat", -21, defeat(), 1, diesAway}};
}

Score composeFight() {
    Score score(132, int(fightBeats));
    addFight(score);
    return score;
}
Score composeVictory() { return victory(); }

Score composeCallToArms() {
    Score score(132, 4);
    holdChord(score, 0, 3, A, 1.3f);
    for (int stroke = 0; stroke < 16; ++stroke)
        score.note(stroke % 4 ? snare : drum, float(stroke) / 4, 0.2f, stroke % 4 ? 55 : 33,
                   0.3f + float(stroke) / 20);
    return score;
}

Score composeOverture() {
    Score score(84, 24);
    eachBar({Dm, Dm, Bb, F, C, Dm},
            [&](float at, Chord chord) { march(score, at, chord, at >= 16); });
    score.tune(horn, 4, theme, 0.6f);
    score.tune(horn, 20, "D4:4");
    return score;
}

}  // namespace make
