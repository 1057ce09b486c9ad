#include "tools/paint/speech.h"

#include "tools/paint/loudness.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace make {
namespace {

struct Speaker {
    std::string_view who;
    const char *voice, *pitch, *speed;
};

constexpr Speaker speakers[] = {
    {"captain", "en-gb+m1", "30", "150"},
    {"weapons", "en-us+m3", "38", "175"},
    {"security", "en-gb+m7", "22", "160"},
    {"helm", "en-us+f2", "48", "165"},
    {"comm", "en-gb+f4", "55", "165"},
    {"science", "en-gb-x-rp+f3", "42", "160"},
    {"engineer", "en-gb-scotland+m4", "32", "175"},
    {"medical", "en-us+f5", "40", "155"},
    {"computer", "en-gb+f1", "60", "150"},
    {"varkesh", "en-gb-x-rp+m2", "25", "145"},
    {"allumbrine", "en-gb-x-rp+f5", "70", "140"},
    {"nolvari", "en-029+m5", "62", "190"},
    {"dask", "en-gb-x-gbclan+m7", "4", "135"},
    {"crysand", "en-gb+f3", "20", "125"},
    {"morivanth", "en-us+whisper", "30", "135"},
};

// A file that is gone when its reader has read it.
class Scratch {
public:
    Scratch() : path((std::filesystem::temp_directory_path() / "speech-XXXXXX").string()) {
        if (const int file = mkstemp(path.data()); file >= 0) close(file);
    }
    ~Scratch() { unlink(path.c_str()); }
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    std::string path;
};

bool run(const std::vector<const char*>& arguments) {
    std::vector<char*> list;
    for (const char* argument : arguments) list.push_back(const_cast<char*>(argument));
    list.push_back(nullptr);
    pid_t child = 0;
    int status = -1;
    if (posix_spawnp(&child, list[0], nullptr, nullptr, list.data(), environ) != 0) return false;
    return waitpid(child, &status, 0) == child && status == 0;
}

Samples readWave(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string all((std::istreambuf_iterator<char>(file)), {});
    ByteReader reader(bytesOf(all));
    reader.skip(12);
    while (!reader.failed()) {
        const std::string chunk = reader.text(4);
        const uint32_t size = reader.u32le();
        if (chunk != "data") {
            reader.skip(size);
            continue;
        }
        Samples samples;
        while (reader.remaining() >= 2) samples.push_back(reader.i16le());
        return samples;
    }
    return {};
}

// Narrow, pressed, a little rough, with the click of a switch before and after.
Samples throughIntercom(const Samples& voice) {
    constexpr float low = 0.11f, high = 0.55f;  // what the two filters let through
    constexpr size_t click = 60, pause = sampleRate / 20;

    std::vector<float> wave(pause);
    float slow = 0, soft = 0, loudest = 0.01f;
    for (const int16_t sample : voice) {
        const float in = static_cast<float>(sample) / 32768;
        slow += (in - slow) * low;
        soft += (in - slow - soft) * high;
        wave.push_back(soft);
        loudest = std::max(loudest, std::abs(soft));
    }
    for (float& value : wave) value = std::tanh(value / loudest * 1.8f);
    wave.resize(wave.size() + pause);
    for (size_t i = 0; i < click; i++) {
        const float part = static_cast<float>(click - i) / click;
        const float knock = 0.35f * part * std::sin(static_cast<float>(i) * 0.7f);
        wave[i + 20] += knock;
        wave[wave.size() - click - 20 + i] += knock;
    }
    return atLoudness(spokenLufs, std::move(wave), 1, Heard::asWhole);
}

}  // namespace

std::optional<Samples> speak(std::string_view who, const std::string& words) {
    const auto* speaker = std::ranges::find(speakers, who, &Speaker::who);
    if (speaker == std::end(speakers)) speaker = std::begin(speakers);
    const Scratch text, wave;
    if (std::ofstream file(text.path); !(file << words)) return std::nullopt;
    if (!run({"espeak-ng", "-v", speaker->voice, "-p", speaker->pitch, "-s", speaker->speed, "-f",
              text.path.c_str(), "-w", wave.path.c_str()})) {
        return std::nullopt;
    }
    const Samples voice = readWave(wave.path);
    if (voice.empty()) return std::nullopt;
    return throughIntercom(voice);
}

}  // namespace make
