#include "game/ship/systems/scan.h"

#include "base/notyet.h"

float scanSurfaceDistanceSq(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

float scanSurfaceDistanceSq(const Ship*, const WorldObject*, ScanKind) {
    NOT_YET();
    return {};
}

Flags<ScanRange> scanRangeFlags(const Ship*, float) {
    NOT_YET();
    return {};
}

Flags<ScanRange> scanSensorRangeFlags(const Ship*, float) {
    NOT_YET();
    return {};
}

std::string scanReadoutText(const Ship*, const Ship*, float) {
    NOT_YET();
    return {};
}

std::string scanReadoutText(const Ship*, const WorldObject*, ScanKind, float) {
    NOT_YET();
    return {};
}

bool scanCanSense(Ship*, Ship*) {
    NOT_YET();
    return {};
}

float scanNoiseFactor(float) {
    NOT_YET();
    return {};
}

float scanNoisySpeed(const Ship*, float) {
    NOT_YET();
    return {};
}

float scanNoisyMass(const Ship*, float) {
    NOT_YET();
    return {};
}

float scanNoisyDiameter(const Ship*, float) {
    NOT_YET();
    return {};
}

std::string scanNoisyBearing(const Ship*, float) {
    NOT_YET();
    return {};
}

int scanPeopleAboard(const Ship*) {
    NOT_YET();
    return {};
}

bool& scanEditorMode() {
    NOT_YET();
    static bool nothing{};
    return nothing;
}

float& scanSystemNoise() {
    NOT_YET();
    static float nothing{};
    return nothing;
}
