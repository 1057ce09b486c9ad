// What a ship's sensors make of another ship or a body: its distance, its name, and readings that
// jitter while the lock is weak.
//
// A level is the viewer's shipDetectionLevel of the other.
#pragma once

#include "base/flags.h"
#include "game/names.h"

#include <cstdint>
#include <string>

enum ScanKind : int {
    SCAN_NONE = 0,
    SCAN_SHIP = 32,
    SCAN_PLANET = 128,
    SCAN_MOON = 256,
    SCAN_SUN = 512,
    SCAN_ASTEROID = 1024,
};

enum class ScanRange : uint32_t {
    under2500 = 0x1,
    under20000 = 0x2,
    under12500 = 0x4,
    under25000 = 0x8,
    within50000 = 0x10,  // scanning range
    beyond50000 = 0x20,
    weaponGroup1 = 0x40,  // in range of that group, counted from 0
    weaponGroup2 = 0x80,
    weaponGroup3 = 0x100,
    weaponGroup0 = 0x200,
    weaponGroup4 = 0x400,
    sensorsOffline = 0x800,
    sensorsBroken = 0x1000,
};

// From surface to surface, squared. 0 when they overlap, or one is missing.
float scanSurfaceDistanceSq(const Ship* viewer, const Ship* other);
float scanSurfaceDistanceSq(const Ship* viewer, const WorldObject* other,
                            ScanKind kind = SCAN_PLANET);
Flags<ScanRange> scanRangeFlags(const Ship* ship, float distanceSq);
Flags<ScanRange> scanSensorRangeFlags(const Ship* ship, float distanceSq);  // or why it can't tell

// The name under which the viewer's sensors show the other.
std::string scanReadoutText(const Ship* viewer, const Ship* other, float level);
std::string scanReadoutText(const Ship* viewer, const WorldObject* other, ScanKind kind,
                            float level);
bool scanCanSense(Ship* viewer, Ship* other);

// A factor around 1, drawn anew each time, that spreads as wide as the deficit.
float scanNoiseFactor(float deficit);
float scanNoisySpeed(const Ship* ship, float level);
float scanNoisyMass(const Ship* ship, float level);
float scanNoisyDiameter(const Ship* ship, float level);
std::string scanNoisyBearing(const Ship* ship, float level);  // like "090-mark-12"
std::string scanBearing(const Ship* ship, float noiseFactor);
int scanPeopleAboard(const Ship* ship);  // living crew and marines

bool& scanEditorMode();    // the star-system editor is on, and sees every body's true name
float& scanSystemNoise();  // the factor for the systems of the last ship that was read out
