#include "tools/paint/synth.h"

#include "base/random.h"
#include "tools/paint/loudness.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace make {
namespace {

constexpr float tau = 2 * std::numbers::pi_v<float>;
constexpr float rate = sampleRate;

constexpr Voice sine(float level, float from, float to = 0) {
    return {.shape = Shape::sine, .level = level, .from = from, .to = to > 0 ? to : from};
}
constexpr Voice soft(float level, float from, float to = 0) {
    return {.shape = Shape::triangle, .level = level, .from = from, .to = to > 0 ? to : from};
}
constexpr Voice buzz(float level, float from, float to, float bright, float brightTo = 0) {
    return {.shape = Shape::saw,
            .level = level,
            .from = from,
            .to = to,
            .brightFrom = bright,
            .brightTo = brightTo};
}
constexpr Voice hiss(float level, float bright, float brightTo = 0) {
    return {.shape = Shape::hiss, .level = level, .brightFrom = bright, .brightTo = brightTo};
}
constexpr Voice wobbling(Voice voice, float hertz, float depth) {
    voice.wobble = hertz, voice.wobbleDepth = depth;
    return voice;
}
constexpr Voice signal(float level, float hertz, float interval, float step) {
    return {.shape = Shape::triangle,
            .level = level,
            .from = hertz,
            .to = hertz,
            .brightFrom = 3500,
            .interval = interval,
            .step = step};
}

// Fights repeat these so often that one recording of each would be known by heart.
constexpr std::string_view heardOften[] = {"phasera",  "phaserc",  "phaserd", "phaserm",  "assault",
                                           "disrupt",  "disrupr",  "disruph", "photon",   "photonh",
                                           "plasma",   "plasmah",  "burst",   "hitfield", "hithull",
                                           "hitfieli", "hithulli", "blasts",  "blastm",   "blastl"};

// Frequencies of held sounds are whole numbers for whole seconds, so that their ends meet.
const std::vector<Recipe> table = {
    // Engines hum between 50 and 90 hertz, each people's at its own pitch.
    {"rumblea",
     -33,
     2,
     0,
     0,
     {soft(0.5f, 82), wobbling(soft(0.25f, 123), 2, 0.4f), hiss(0.3f, 320)}},
    {"rumblev",
     -33,
     2,
     0,
     0,
     {buzz(0.5f, 55, 55, 260), wobbling(soft(0.4f, 82), 3, 0.4f), hiss(0.4f, 260)}},
    {"rumblen",
     -33,
     2,
     0,
     0,
     {soft(0.5f, 66), wobbling(soft(0.3f, 88), 4, 0.5f), hiss(0.35f, 380)}},
    {"rumbled",
     -33,
     2,
     0,
     0,
     {buzz(0.55f, 50, 50, 210), wobbling(buzz(0.3f, 75, 75, 200), 5, 0.6f), hiss(0.45f, 220)}},
    {"rumblec",
     -33,
     2,
     0,
     0,
     {sine(0.5f, 90), wobbling(sine(0.25f, 180), 1, 0.6f), hiss(0.2f, 500)}},
    {"rumblem",
     -33,
     2,
     0,
     0,
     {soft(0.5f, 58), wobbling(soft(0.35f, 87), 1, 0.7f), hiss(0.3f, 300)}},
    // Computers think in the interval of their people.
    {"thinka", -33, 4, 0.02f, 0.6f, {signal(0.3f, 880, 1.5f, 0.24f), sine(0.1f, 1760), {}}, 0.5f},
    {"thinkv", -33, 4, 0.02f, 0.6f, {signal(0.3f, 659, 1.333f, 0.2f), sine(0.1f, 1318), {}}, 0.5f},
    {"thinkn", -33, 4, 0.02f, 0.6f, {signal(0.3f, 740, 1.25f, 0.3f), sine(0.08f, 1480), {}}, 0.5f},
    {"thinkd",
     -33,
     4,
     0.02f,
     0.6f,
     {signal(0.35f, 440, 1.059f, 0.15f), buzz(0.1f, 220, 220, 900), {}},
     0.5f},
    {"thinkc", -33, 4, 0.02f, 0.6f, {signal(0.3f, 988, 2, 0.4f), sine(0.12f, 2960), {}}, 0.5f},
    {"thinkm",
     -33,
     4,
     0.02f,
     0.6f,
     {signal(0.3f, 622, 1.414f, 0.34f), wobbling(sine(0.1f, 1244), 6, 0.7f), {}},
     0.5f},
    // Alarms call twice, then wait.
    {"alerta", -14, 2.4f, 0.01f, 0.2f, {signal(0.7f, 587, 1.5f, 0.3f), {}, {}}, 0.5f},
    {"alertv",
     -14,
     2.4f,
     0.01f,
     0.2f,
     {signal(0.7f, 440, 1.333f, 0.3f), buzz(0.15f, 220, 220, 1400), {}},
     0.5f},
    {"alertn", -14, 2.4f, 0.01f, 0.2f, {signal(0.7f, 494, 1.25f, 0.3f), {}, {}}, 0.5f},
    {"alertd",
     -14,
     2.4f,
     0.01f,
     0.2f,
     {signal(0.6f, 294, 1.059f, 0.3f), buzz(0.3f, 147, 147, 1200), {}},
     0.5f},
    {"alertc", -14, 2.4f, 0.01f, 0.2f, {signal(0.7f, 659, 2, 0.3f), {}, {}}, 0.5f},
    {"alertm", -14, 2.4f, 0.01f, 0.2f, {signal(0.7f, 415, 1.414f, 0.3f), {}, {}}, 0.5f},
    {"collide",
     -15,
     1.6f,
     0.005f,
     0,
     {signal(0.7f, 784, 0.75f, 0.2f), buzz(0.2f, 392, 392, 2000), {}},
     0.5f},
    // A hull under strain.
    {"strainin", -17, 0.8f, 0.5f, 0.5f, {buzz(0.5f, 60, 140, 300, 700), hiss(0.5f, 300, 1200), {}}},
    {"strain",
     -26,
     2,
     0,
     0,
     {wobbling(buzz(0.5f, 140, 140, 600), 7, 0.4f), wobbling(hiss(0.5f, 900), 3, 0.4f),
      soft(0.3f, 47)}},
    {"strainou", -17, 1, 0.01f, 3, {buzz(0.5f, 140, 50, 700, 200), hiss(0.5f, 1200, 200), {}}},
    {"failing",
     -15,
     1.2f,
     0.01f,
     2,
     {buzz(0.5f, 180, 40, 1500, 200), wobbling(hiss(0.5f, 3000, 300), 17, 0.8f), {}}},
    // Warp.
    {"warpup",
     -15,
     2.5f,
     1.8f,
     0.4f,
     {buzz(0.4f, 60, 320, 300, 2200), sine(0.4f, 120, 640), hiss(0.3f, 300, 3000)}},
    {"warpidle",
     -28,
     2,
     0,
     0,
     {wobbling(sine(0.4f, 320), 4, 0.4f), soft(0.4f, 80), hiss(0.3f, 700)}},
    {"warpgo", -14, 1.5f, 0.3f, 1, {sine(0.5f, 320, 1400), hiss(0.5f, 800, 6000), {}}},
    {"warpboom", -11, 2.2f, 0.002f, 2.4f, {sine(0.9f, 90, 28), hiss(0.8f, 3500, 120), {}}},
    {"warpdown", -14, 2.2f, 0.05f, 1.4f, {sine(0.5f, 900, 60), hiss(0.4f, 4000, 200), {}}},
    {"beamover",
     -17,
     2.4f,
     0.6f,
     1.2f,
     {wobbling(sine(0.3f, 1320), 9, 0.8f), wobbling(sine(0.3f, 1980), 11, 0.8f),
      wobbling(hiss(0.15f, 7000), 13, 0.7f)}},
    // Buttons and stations.
    {"beep", -30, 0.09f, 0.003f, 22, {sine(0.5f, 1320), sine(0.2f, 1980), {}}},
    {"click", -32, 0.06f, 0.001f, 60, {hiss(0.6f, 3200), soft(0.5f, 190), {}}},
    {"tick", -36, 0.0625f, 0.001f, 110, {hiss(0.6f, 2800), soft(0.4f, 240, 150), {}}},
    {"press", -27, 0.12f, 0.001f, 30, {soft(0.6f, 420, 300), hiss(0.3f, 2400), {}}},
    {"station",
     -32,
     4,
     0,
     0,
     {wobbling(soft(0.35f, 110), 1, 0.3f), wobbling(hiss(0.2f, 480), 0.5f, 0.5f),
      sine(0.06f, 660)}},
    {"lever", -20, 0.5f, 0.002f, 9, {hiss(0.6f, 1800, 500), soft(0.6f, 110, 70), {}}},
    {"poweron", -20, 0.7f, 0.25f, 2, {soft(0.5f, 110, 440), sine(0.2f, 880), {}}},
    {"poweroff", -20, 0.7f, 0.01f, 3, {soft(0.5f, 440, 90), {}, {}}},
    {"hail", -18, 0.9f, 0.01f, 2, {signal(0.6f, 784, 1.333f, 0.22f), {}, {}}},
    {"scan", -20, 1.6f, 0.1f, 0.6f, {wobbling(sine(0.5f, 700, 1900), 12, 0.6f), {}, {}}},
    {"launch", -15, 1.2f, 0.01f, 2.5f, {hiss(0.7f, 2600, 300), soft(0.5f, 160, 60), {}}},
    {"lock", -23, 0.3f, 0.003f, 3, {signal(0.5f, 1046, 1.5f, 0.08f), {}, {}}},
    {"choose", -28, 0.16f, 0.003f, 14, {sine(0.5f, 990, 1180), {}, {}}},
    // Beams, bolts and torpedoes.
    {"phasera",
     -19.5f,
     0.9f,
     0.02f,
     1.6f,
     {buzz(0.5f, 880, 760, 3400, 2200), sine(0.4f, 1760, 1500), hiss(0.15f, 6000)}},
    {"phaserc",
     -19.5f,
     0.9f,
     0.02f,
     1.6f,
     {sine(0.6f, 1320, 1170), wobbling(sine(0.3f, 1980, 1760), 30, 0.5f), {}}},
    {"phaserd",
     -19.5f,
     0.8f,
     0.01f,
     1.8f,
     {buzz(0.7f, 330, 240, 2600, 1400), wobbling(hiss(0.25f, 3000), 40, 0.7f), {}}},
    {"phaserm",
     -19.5f,
     1,
     0.04f,
     1.5f,
     {wobbling(buzz(0.5f, 587, 440, 3000, 1500), 24, 0.5f), sine(0.4f, 880, 660), {}}},
    {"assault",
     -19.5f,
     0.5f,
     0.004f,
     4,
     {buzz(0.7f, 1200, 500, 5000, 1800), hiss(0.3f, 7000, 2000), {}}},
    {"strange",
     -18,
     1.4f,
     0.1f,
     0.8f,
     {wobbling(sine(0.6f, 500, 900), 7, 0.8f), sine(0.3f, 750, 1350), {}}},
    {"cow",
     -14,
     1.3f,
     0.12f,
     1.2f,
     {buzz(0.7f, 150, 118, 900, 500), buzz(0.4f, 152, 120, 1400, 700), {}}},
    {"disrupt",
     -19.5f,
     0.45f,
     0.003f,
     6,
     {buzz(0.7f, 900, 170, 4200, 900), hiss(0.35f, 5000, 800), {}}},
    {"disrupr",
     -21.5f,
     0.22f,
     0.002f,
     12,
     {buzz(0.7f, 1100, 300, 5000, 1400), hiss(0.3f, 6000, 1500), {}}},
    {"disruph",
     -15.5f,
     0.8f,
     0.004f,
     4,
     {buzz(0.8f, 520, 80, 3000, 400), hiss(0.5f, 3500, 400), sine(0.5f, 90, 50)}},
    {"photon",
     -15.5f,
     0.9f,
     0.004f,
     4,
     {sine(0.7f, 620, 110), hiss(0.5f, 4200, 300), soft(0.4f, 120, 60)}},
    {"photonh",
     -13.5f,
     1.2f,
     0.004f,
     3,
     {sine(0.8f, 420, 60), hiss(0.6f, 3000, 200), soft(0.5f, 90, 45)}},
    {"plasma",
     -15.5f,
     1,
     0.05f,
     2.4f,
     {wobbling(hiss(0.7f, 1400, 500), 26, 0.5f), soft(0.5f, 240, 110), {}}},
    {"plasmah",
     -13.5f,
     1.5f,
     0.08f,
     1.8f,
     {wobbling(hiss(0.8f, 1000, 300), 18, 0.5f), soft(0.7f, 150, 60), {}}},
    {"burst", -16.5f, 0.7f, 0.002f, 6, {hiss(0.8f, 5200, 500), sine(0.5f, 300, 90), {}}},
    {"field",
     -26,
     2,
     0,
     0,
     {wobbling(buzz(0.4f, 110, 110, 800), 9, 0.6f), wobbling(sine(0.3f, 440), 5, 0.6f), {}}},
    {"fieldon", -17, 0.8f, 0.5f, 0.6f, {buzz(0.5f, 55, 110, 300, 900), sine(0.3f, 220, 440), {}}},
    {"fieldoff", -17, 0.8f, 0.01f, 2.5f, {buzz(0.5f, 110, 45, 900, 250), sine(0.3f, 440, 180), {}}},
    {"tractor",
     -27,
     2,
     0,
     0,
     {wobbling(soft(0.5f, 98), 6, 0.5f), wobbling(sine(0.25f, 294), 3, 0.6f), hiss(0.15f, 600)}},
    {"emitter",
     -26,
     2,
     0,
     0,
     {wobbling(hiss(0.5f, 4200), 24, 0.7f), wobbling(sine(0.3f, 660), 12, 0.5f), soft(0.3f, 82)}},
    {"web",
     -26,
     2,
     0,
     0,
     {wobbling(sine(0.35f, 587), 7, 0.8f), wobbling(sine(0.25f, 880), 11, 0.8f), soft(0.3f, 147)}},
    {"tremor",
     -26,
     2,
     0,
     0,
     {wobbling(buzz(0.6f, 55, 55, 420), 14, 0.85f), wobbling(hiss(0.5f, 320), 6, 0.6f), {}}},
    {"quake",
     -12,
     1.4f,
     0.02f,
     3,
     {wobbling(hiss(0.8f, 900, 160), 15, 0.8f), sine(0.7f, 70, 38), {}}},
    {"pulse", -14, 1.1f, 0.004f, 4.5f, {sine(0.9f, 240, 48), buzz(0.35f, 120, 60, 1500, 200), {}}},
    {"cloak",
     -16,
     2,
     0.5f,
     1.2f,
     {sine(0.4f, 880, 220), wobbling(hiss(0.4f, 5000, 300), 5, 0.4f), {}}},
    {"decloak",
     -16,
     1.8f,
     1,
     0.8f,
     {sine(0.4f, 220, 880), wobbling(hiss(0.4f, 300, 5000), 5, 0.4f), {}}},
    // What they hit.
    {"hitfield",
     -16.5f,
     0.7f,
     0.002f,
     6,
     {wobbling(sine(0.6f, 520, 390), 33, 0.6f), hiss(0.4f, 6000, 1200), {}}},
    {"hithull", -15.5f, 0.8f, 0.001f, 7, {hiss(0.8f, 2600, 300), soft(0.7f, 95, 50), {}}},
    {"hitfieli",
     -12.5f,
     0.8f,
     0.004f,
     5,
     {sine(0.5f, 130, 70), hiss(0.4f, 500, 150), wobbling(hiss(0.9f, 2600, 700), 23, 0.5f)}},
    {"hithulli",
     -12,
     1,
     0.002f,
     5,
     {sine(0.7f, 80, 34), hiss(0.6f, 700, 120), hiss(1.1f, 3200, 500)}},
    {"crash",
     -12,
     1.6f,
     0.001f,
     3.5f,
     {hiss(0.9f, 1800, 160), wobbling(buzz(0.5f, 70, 42, 500), 19, 0.7f), soft(0.3f, 310, 290)}},
    {"scrape",
     -18,
     0.9f,
     0.01f,
     4,
     {wobbling(hiss(0.7f, 1500, 500), 31, 0.8f), soft(0.3f, 140, 120), {}}},
    {"blasts", -14.5f, 1.1f, 0.002f, 4.5f, {hiss(0.9f, 2600, 200), sine(0.6f, 110, 45), {}}},
    {"blastm", -12.5f, 1.8f, 0.002f, 3, {hiss(1, 2200, 140), sine(0.7f, 90, 34), {}}},
    {"blastl",
     -10.5f,
     3,
     0.003f,
     1.7f,
     {hiss(1, 1900, 90), sine(0.9f, 75, 25), wobbling(hiss(0.4f, 500, 120), 9, 0.6f)}},
    // Places.
    {"windlow",
     -31,
     4,
     0,
     0,
     {wobbling(hiss(0.8f, 260), 0.5f, 0.6f), wobbling(hiss(0.3f, 700), 0.25f, 0.8f), {}}},
    {"windhigh",
     -28,
     4,
     0,
     0,
     {wobbling(hiss(0.7f, 900), 0.75f, 0.6f), wobbling(sine(0.12f, 310), 0.5f, 0.9f), {}}},
    {"heat",
     -28,
     4,
     0,
     0,
     {wobbling(hiss(0.7f, 420), 6, 0.4f), wobbling(buzz(0.2f, 46, 46, 300), 3, 0.5f), {}}},
    {"abyss",
     -28,
     4,
     0,
     0,
     {sine(0.7f, 41), wobbling(sine(0.4f, 43), 0.25f, 0.5f),
      wobbling(hiss(0.4f, 180), 0.5f, 0.7f)}},
    {"static",
     -27,
     2,
     0,
     0,
     {wobbling(hiss(0.4f, 5000), 11, 0.8f), wobbling(hiss(0.3f, 1200), 7, 0.7f), {}}},
};

class Line {
public:
    Line(const Voice& what, float length, uint32_t seed)
        : voice(what), seconds(length), random(seed) {}

    float next(float time) {
        const float part = time / seconds;
        const float pitch = voice.from * std::pow(voice.to / voice.from, part);
        const bool raised = voice.step > 0 && static_cast<int>(time / voice.step) % 2 == 1;
        phase += pitch * (raised ? voice.interval : 1) / rate;
        phase -= std::floor(phase);
        const float last = voice.brightTo > 0 ? voice.brightTo : voice.brightFrom;
        const float bright = voice.brightFrom * std::pow(last / voice.brightFrom, part);
        const float open = 1 - std::exp(-tau * bright / rate);
        low += (wave() - low) * open;
        lower += (low - lower) * open;
        // What a filter takes from noise, it takes from its loudness too.
        const float lift = voice.shape == Shape::hiss ? std::min(6.0f, 0.6f / std::sqrt(open)) : 1;
        const float breath =
            1 - voice.wobbleDepth * (0.5f + 0.5f * std::cos(tau * voice.wobble * time));
        return lower * lift * breath * voice.level;
    }

private:
    float wave() {
        switch (voice.shape) {
            case Shape::sine:
                return std::sin(tau * phase);
            case Shape::triangle:
                return 4 * std::abs(phase - 0.5f) - 1;
            case Shape::saw:
                return 2 * phase - 1;
            case Shape::hiss:
                return random.below(2) - 1;
        }
        return 0;
    }

    const Voice& voice;
    float seconds;
    DecorRandom random;
    float phase = 0, low = 0, lower = 0;
};

bool isHeld(const Recipe& recipe) { return recipe.fall == 0 && recipe.rest == 0; }

// A loop may begin anywhere: where it is nearest to silence, its start doesn't click.
void beginAtQuietest(std::vector<float>& wave, int channels) {
    const auto loudnessAt = [&](size_t frame) {
        float sum = 0;
        for (size_t i = 0; i < size_t(channels); i++)
            sum += std::abs(wave[frame * size_t(channels) + i]);
        return sum;
    };
    size_t quietest = 0;
    for (size_t frame = 1; frame < wave.size() / size_t(channels); frame++)
        if (loudnessAt(frame) < loudnessAt(quietest)) quietest = frame;
    std::rotate(wave.begin(), wave.begin() + std::ptrdiff_t(quietest) * channels, wave.end());
}

std::vector<float> mixdown(const Recipe& recipe, uint32_t seed) {
    constexpr float seam = 0.25f, edge = 0.004f;

    const bool held = isHeld(recipe);
    const auto count = static_cast<size_t>(recipe.seconds * rate);
    const auto overlap = static_cast<size_t>(seam * rate);
    std::vector<float> mix(count);
    for (const Voice& voice : recipe.voices) {
        if (voice.level <= 0) continue;
        Line line(voice, recipe.seconds, seed++);
        if (held) {  // starts when its filters have settled
            for (size_t i = 0; i < count; i++) line.next(0);
        }
        std::vector<float> own(count + overlap);
        for (size_t i = 0; i < own.size(); i++) own[i] = line.next(static_cast<float>(i) / rate);
        // Tones meet their beginning by themselves. Noise that runs on past the end fades into it.
        if (held && voice.shape == Shape::hiss) {
            for (size_t i = 0; i < overlap; i++) {
                const float part = static_cast<float>(i) / static_cast<float>(overlap);
                own[i] = own[i] * std::sqrt(part) + own[count + i] * std::sqrt(1 - part);
            }
        }
        for (size_t i = 0; i < count; i++) mix[i] += own[i];
    }
    if (held) return mix;

    const float sounding = recipe.seconds * (1 - recipe.rest);
    for (size_t i = 0; i < count; i++) {
        const float time = static_cast<float>(i) / rate;
        const float rise = std::min(1.0f, time / std::max(recipe.attack, 0.001f));
        const float end = std::clamp((sounding - time) / (edge + 0.05f * sounding), 0.0f, 1.0f);
        mix[i] *= rise * end * std::exp(-recipe.fall * std::max(0.0f, time - recipe.attack));
    }
    return mix;
}

}  // namespace

const std::vector<Recipe>& recipes() { return table; }

int takesOf(const Recipe& recipe) {
    return std::ranges::find(heardOften, recipe.name) != std::end(heardOften) ? 3 : 1;
}

std::string takeName(const Recipe& recipe, int take) {
    return std::string(recipe.name) + (take > 0 ? std::to_string(take + 1) : "");
}

Samples play(Recipe recipe, int channels, int take) {
    constexpr float pitches[] = {1, 0.93f, 1.08f};
    const float pitch = pitches[take];
    for (Voice& voice : recipe.voices)
        for (float* hertz : {&voice.from, &voice.to, &voice.brightFrom, &voice.brightTo})
            *hertz *= pitch;

    std::vector<float> wave(static_cast<size_t>(recipe.seconds * rate) * size_t(channels));
    for (int channel = 0; channel < channels; channel++) {
        const auto side = mixdown(recipe, static_cast<uint32_t>(1 + channel * 100 + take * 10));
        for (size_t i = 0; i < side.size(); i++)
            wave[i * size_t(channels) + size_t(channel)] = side[i];
    }
    if (isHeld(recipe)) beginAtQuietest(wave, channels);
    return atLoudness(recipe.lufs, std::move(wave), channels, Heard::atItsLoudest);
}

}  // namespace make
