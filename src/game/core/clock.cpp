#include "game/core/clock.h"

#include "base/state.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "platform/clock.h"

#include <algorithm>
#include <optional>

namespace {

constexpr double secondsPerTick = 0.001;
constexpr int stardateUnitMs = 50;

struct Clocks {
    std::optional<uint32_t> lastTick;
    double gameTime = 0, missionTime = 0;
    double gameRate = secondsPerTick, missionRate = secondsPerTick;  // seconds per tick

    int stardateBase = 0;
    uint32_t stardateStart = 0;
    uint32_t networkLead = 0;  // of the network's clock before the game's

    bool starBackdrop = true;
};
ProgramState<Clocks> clocks;

void advance() {
    const uint32_t now = tickCount();
    const uint32_t delta = now - clocks->lastTick.value_or(now);
    clocks->lastTick = now;
    clocks->gameTime += delta * clocks->gameRate;
    clocks->missionTime += delta * clocks->missionRate;
}

// In a network game it is the network's clock. After its end the date goes on from there.
uint32_t stardateClock() {
    const auto game = static_cast<uint32_t>(clockGetGameTimeLong());
    if (netGameActive()) clocks->networkLead = peers().netGetTime() - game;
    return game + clocks->networkLead;
}

}  // namespace

int64_t clockGetGameTimeLong() {
    advance();
    return static_cast<int64_t>(clocks->gameTime * 1000);
}
int clockGetGameTimeMs() { return static_cast<int>(clockGetGameTimeLong()); }

double clockGetGameTime() {
    advance();
    return clocks->gameTime;
}
void clockSetGameTime(double seconds) { clocks->gameTime = seconds; }

void clockAdvance(double seconds) {
    advance();
    clocks->gameTime += seconds;
    clocks->missionTime += seconds;
}

void clockSetTimeScale(double scale) {
    advance();
    if (!(scale > 0)) scale = 0.00001;
    if (scale >= 4) scale = 3.99999;
    clocks->gameRate = clocks->missionRate = scale * secondsPerTick;
}

double clockGetMissionTime() {
    advance();
    return clocks->missionTime;
}
void clockSetMissionTime(double seconds) { clocks->missionTime = seconds; }
void clockAdvanceMissionTime(double seconds) {
    advance();
    clocks->missionTime += seconds;
}
void clockSetMissionTimeScale(double factor) {
    advance();
    if (!(factor > 0)) factor = 0.01;
    clocks->missionRate = factor * secondsPerTick;
}

double clockGetRealTime() {
    advance();
    return static_cast<double>(tickCount64()) * secondsPerTick;
}

int clockGetStarDate() {
    const uint32_t elapsed = stardateClock() - clocks->stardateStart;
    return clocks->stardateBase + static_cast<int>(elapsed / stardateUnitMs);
}
double clockGetExactStarDate() {
    const uint32_t elapsed = stardateClock() - clocks->stardateStart;
    return clocks->stardateBase + double(elapsed) / stardateUnitMs;
}
void clockSetStarDate(int date) {
    constexpr int latest = 2'000'000'000;  // it goes on from there
    clocks->stardateBase = std::clamp(date, -latest, latest);
    clocks->stardateStart = stardateClock();
}

int clockToggleFlag() { return clocks->starBackdrop = !clocks->starBackdrop; }
