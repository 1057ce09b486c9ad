// What the sensors make of another ship, for the head-up display and the stations alike.
//
// The quality is the player's shipDetectionLevel of it. Weak readings jitter; under a SteadyNoise
// they keep still for two seconds at a time.
#pragma once

#include "game/names.h"

#include <optional>
#include <string>
#include <vector>

constexpr float hudKnowsDetails = 0.5f, hudKnowsClass = 0.01f;  // from this quality on

bool hudSensorsDown(const Ship* ship);
std::string hudScanNameByQuality(const Ship* ship, float quality);

int hudFrameIndex7Hz(double realTime);
// Until the end of a block, the game's random numbers begin at that seed.
class SteadyNoise {
public:
    SteadyNoise();
    ~SteadyNoise();
    SteadyNoise(const SteadyNoise&) = delete;
    SteadyNoise& operator=(const SteadyNoise&) = delete;
};

float hudNoisyValue(float share, float quality);  // 0 to 1
float hudNoisyResourceReading(const Resource* resource, bool useChildren, float quality);
float hudRoughError(float quality);  // the share by which a distance or a speed is off
float hudSurfaceDistance(const Ship* a, const Ship* b, float quality);

std::optional<float> hudHealthyShare(const Ship& ship);  // of its crew; none when it has nobody

struct HudReading {
    const char* label;  // to be translated
    float share;
    bool destroyed = false;
};
// Hull, crew, drives, sensors and weapons, as far as the ship has them: at most eight.
std::vector<HudReading> hudReadings(const Ship& ship, float quality);

std::string hudDistanceText(float distance);
std::string hudSpeedText(float speed);
std::string hudPercentText(float share);  // without the sign
