// The game's own sounds, without a picture: an engine passes from left to right, shots and an
// explosion, and a crew member who interrupts another.
//
//     play_sounds                     through the sound card, as it happens
//     play_sounds --record heard.wav  into a file, at once, and tells how loud each second was
#include "engine3d/camera.h"
#include "engine3d/object.h"
#include "game/core/events.h"
#include "game/core/files.h"
#include "game/frontend/options.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/shipsounds.h"
#include "game/sound/sfx.h"
#include "game/sound/soundservices.h"
#include "game/sound/voices.h"
#include "platform/directsound.h"
#include "platform/fakes.h"
#include "tools/formats/files.h"
#include "tools/formats/sound.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <vector>

namespace {

constexpr int rate = 22050, frameRate = 60, lastSecond = 14;
constexpr int engine = 94, disruptor = 72, explosion = 130;
constexpr unsigned placed = sound16Bit | soundPanControl;

Ship* addShip(float x, float z) {
    Ship* ship = loadShipSystems("nullobj", 0, x, 0, z);
    ship->MaxVelocity = 100;
    shipSetName(ship, "Heard");
    ship->flags2.clear(ShipState2::silent);
    ship->raceSound = engine;
    return ship;
}

void say(const char* fileName, int role, int priority) {
    VoiceLine line;
    line.fileName = fileName;
    line.speakers = role;
    line.priority = priority;
    if (sfxQueueVoice(line) != 0) std::fprintf(stderr, "%s was refused\n", fileName);
}

// What happens, and when.
class Scene {
public:
    Scene() : eye_(addShip(0, 0)), enemy_(addShip(-20000, 6000)), camera_(cameraAlloc()) {
        eye_->flags2.set(ShipState2::silent);  // its own hum would stand in the middle
        shipSwitchPlayer(eye_);
        cameraAttach(camera_.get(), eye_->object);
        cameraSetCurrent(camera_.get());
        sfxPreloadId(engine, soundLoadedWhole | soundLoopForever, placed);
        sfxPreloadId(disruptor, soundLoadedWhole, placed);
        sfxPreloadId(explosion, soundLoadedWhole, placed);
    }
    ~Scene() {
        cameraSetCurrent(nullptr);
        shipsFreeAll();
    }

    void run(double second) {
        objectSetPosition(enemy_->object, static_cast<float>(-20000 + second * 5000), 0, 6000);
        const auto comes = [this, second](double time) { return last_ < time && time <= second; };
        for (const double time : {2.0, 2.25, 2.5, 5.0, 5.25})
            if (comes(time)) sfxPlayAt(shipSoundTarget(enemy_, true), disruptor, true);
        if (comes(7)) sfxPlayAt(pointSoundTarget({-3000, 0, 5000}, false), explosion, true);
        if (comes(9)) say("warpfix", crewEngineer, 5);
        if (comes(10)) say("hull25", crewSecurity, 9);
        last_ = second;

        sfxProximitySounds();
        sfxUpdate3D();
        sfxVoiceService();
        eventRunDue();
        soundServiceAll();
    }

private:
    Ship* eye_;
    Ship* enemy_;
    std::unique_ptr<Camera> camera_;
    double last_ = -1;
};

struct Side {
    double power = 0;
    int peak = 0, step = 0;
};

Side measure(const std::vector<int16_t>& samples, size_t from, size_t end) {
    Side side;
    for (size_t i = from; i < end; i += 2) {
        side.power += static_cast<double>(samples[i] * samples[i]);
        side.peak = std::max(side.peak, std::abs(int{samples[i]}));
        if (i >= 2) side.step = std::max(side.step, std::abs(samples[i] - samples[i - 2]));
    }
    return side;
}

void tellLoudness(const std::vector<int16_t>& samples) {
    std::printf("second   left right (dB)   peak   largest step\n");
    for (size_t second = 0; second < samples.size() / (2 * rate); ++second) {
        const size_t from = second * 2 * rate, end = from + size_t{2} * rate;
        const Side left = measure(samples, from, end), right = measure(samples, from + 1, end + 1);
        const auto decibels = [](const Side& side) {
            return 10 * std::log10(side.power / rate / (32768.0 * 32768) + 1e-10);
        };
        std::printf("%6zu %6.1f %5.1f %11d %14d\n", second, decibels(left), decibels(right),
                    std::max(left.peak, right.peak), std::max(left.step, right.step));
    }
}

void record(const char* name, SoundMixer& mixer, FakeClock& clock) {
    Scene scene;
    std::vector<int16_t> heard;
    for (int frame = 0; frame < lastSecond * frameRate; ++frame) {
        scene.run(static_cast<double>(frame) / frameRate);
        const int until = (frame + 1) * rate / frameRate;
        std::vector<int16_t> samples(2 * static_cast<size_t>(until) - heard.size());
        mixer.mix(samples);
        heard.insert(heard.end(), samples.begin(), samples.end());
        clock.advance(
            static_cast<uint64_t>((frame + 1) * 1000 / frameRate - frame * 1000 / frameRate));
    }
    if (!make::writeFile(name, make::packWave(heard)))
        std::fprintf(stderr, "%s could not be written\n", name);
    tellLoudness(heard);
}

void listen() {
    Scene scene;
    const uint64_t start = tickCount64();
    while (tickCount64() - start < uint64_t{lastSecond} * 1000) {
        scene.run(static_cast<double>(tickCount64() - start) / 1000);
        sleepMilliseconds(1000 / frameRate);
    }
}

// As the game does it, but for the window.
bool startSound() {
    dbSetMainDatabase(dbOpen("data.dat", "", ""));
    soundSetup(1);
    optionsReadValues("defoptns.kmf");
    if (sfxLoadTables() == sfxDone) return true;
    std::fprintf(stderr, "There are no sounds: VARKESH_DATA has to name the game's data folder.\n");
    return false;
}

}  // namespace

int main(int argc, char** argv) {
    const char* file = argc == 3 && !std::strcmp(argv[1], "--record") ? argv[2] : nullptr;
    if (argc > 1 && !file) {
        std::fprintf(stderr, "Usage: play_sounds [--record FILE]\n");
        return 2;
    }
    FakeClock clock;
    SoundMixer mixer;
    std::optional<Installed<Clock>> installedClock;
    std::optional<Installed<DirectSound>> installedMixer;
    if (file) installedClock.emplace(clock), installedMixer.emplace(mixer);
    const bool started = startSound();
    if (started && file)
        record(file, mixer, clock);
    else if (started)
        listen();
    sfxUnloadTables();
    soundClose();
    dbCloseAll();
    return started ? 0 : 1;
}
