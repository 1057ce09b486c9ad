#include "game/hud/sensing.h"

#include "base/random.h"
#include "base/state.h"
#include "game/core/clock.h"
#include "game/resource/crew.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/text/langstring.h"

#include <algorithm>

namespace {

constexpr float exactReadings = 0.75f, exactDistances = 0.1f, workingScanners = 0.25f;
constexpr size_t mostReadings = 8;

struct Seed {
    int value = 0;
    double since = 0;
};
ProgramState<Seed> seed;

float errorBelow(float threshold, float quality) {
    const float spread = threshold - quality;
    return spread > 0 ? randFloat(spread) - spread / 2 : 0;
}

std::string wholeText(float value) {
    return std::to_string(std::isnan(value) ? 0 : static_cast<int>(std::clamp(value, 0.f, 2e9f)));
}

}  // namespace

bool hudSensorsDown(const Ship* ship) {
    const Resource* const scanners = shipIsValid(ship) ? ship->scanners : nullptr;
    return !scanners || scanners->has(ResourceFlag::destroyed) ||
           !scanners->has(ResourceFlag::online) ||
           resourceGetEfficiency(scanners) < workingScanners;
}

std::string hudScanNameByQuality(const Ship* ship, float quality) {
    if (quality >= hudKnowsDetails) return ship->name;
    return quality >= hudKnowsClass ? ship->className : langTranslate("Unknown");
}

int hudFrameIndex7Hz(double realTime) {
    if (realTime - seed->since > 2) *seed = {static_cast<int>(realTime * 7), realTime};
    return seed->value;
}

SteadyNoise::SteadyNoise() {
    randPushSeed(static_cast<uint32_t>(hudFrameIndex7Hz(clockGetRealTime())));
}
SteadyNoise::~SteadyNoise() { randPopSeed(); }

float hudNoisyValue(float share, float quality) {
    return std::clamp(share + errorBelow(exactReadings, quality), 0.f, 1.f);
}

float hudNoisyResourceReading(const Resource* resource, bool useChildren, float quality) {
    return hudNoisyValue(
        useChildren ? damageAverageChildren(resource) : resourceGetEfficiency(resource), quality);
}

float hudRoughError(float quality) { return errorBelow(exactDistances, quality); }

float hudSurfaceDistance(const Ship* a, const Ship* b, float quality) {
    if (!a || !b) return 0;
    const float gap = vectorLength(a->object->position - b->object->position) - a->object->radius -
                      b->object->radius;
    return std::max(gap, 0.f) * (1 + hudRoughError(quality));
}

std::optional<float> hudHealthyShare(const Ship& ship) {
    const auto count = [&ship](PeopleKind kind) {
        return static_cast<float>(PeopleGetQuantity(ship.crew.get(), kind) +
                                  PeopleGetQuantity(ship.militia.get(), kind));
    };
    if (count(PeopleKind::all) <= 0) return {};
    return count(PeopleKind::healthy) / count(PeopleKind::all);
}

std::vector<HudReading> hudReadings(const Ship& ship, float quality) {
    std::vector<HudReading> readings;
    const auto system = [&](const char* label, const Resource* resource, bool useChildren) {
        if (!resource || readings.size() == mostReadings) return;
        readings.push_back({label, hudNoisyResourceReading(resource, useChildren, quality),
                            resource->has(ResourceFlag::destroyed)});
    };
    system("Hull", ship.hull, false);
    if (const auto crew = hudHealthyShare(ship); crew && ship.crewComplement >= 1)
        readings.push_back({"Crew", *crew});
    system("Warp", ship.warp, false);
    system("Impulse", ship.impulse, false);
    system("Sensors", ship.sensors, false);
    system("Primary", ship.weaponSystems[0], true);
    system("Secondary", ship.weaponSystems[1], true);
    system("Heavy", ship.weaponSystems[2], true);
    system("Advanced", ship.weaponSystems[4], true);
    return readings;
}

std::string hudDistanceText(float distance) {
    if (distance < 1e5f) return wholeText(distance) + langTranslate("k");
    if (distance < 1e8f) return wholeText(distance / 1e3f) + langTranslate("mk");
    return wholeText(distance / 1e6f) + langTranslate("bk");
}

std::string hudSpeedText(float speed) {
    constexpr float unsteady = 0.01f;  // a constant speed wavers by less
    const std::string whole = wholeText(std::abs(speed) + unsteady);
    return (speed < 0 && whole != "0" ? "-" : "") + whole + langTranslate("k") + "/s";
}

std::string hudPercentText(float share) { return wholeText(100 * share); }
