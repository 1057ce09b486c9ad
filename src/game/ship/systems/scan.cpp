#include "game/ship/systems/scan.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ai/combat/evaluation.h"
#include "game/resource/crew.h"
#include "game/ship/ship.h"
#include "game/text/stringsfile.h"
#include "game/world/objects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

struct Scanning {
    bool editorMode = false;
    float systemNoise = 1;
};
ProgramState<Scanning> scanning;

enum ReadoutText { sensorsBrokenText = 69, undetectedText, unidentifiedText, unknownKindText };

bool isBody(ScanKind kind) { return kind == SCAN_PLANET || kind == SCAN_MOON || kind == SCAN_SUN; }
bool isWorldObject(ScanKind kind) { return isBody(kind) || kind == SCAN_ASTEROID; }

float surfaceDistanceSq(const Object3D* a, const Object3D* b) {
    if (!a || !b) return 0;
    const Vector d = a->position - b->position;
    const double centres = std::sqrt(d.x * d.x + d.y * d.y + d.z * d.z);
    const double gap = centres - (static_cast<double>(a->radius) + static_cast<double>(b->radius));
    return gap < 0 ? 0 : static_cast<float>(gap * gap);
}

Flags<ScanRange> sensorTrouble(const Ship* ship) {
    if (!ship->sensors || !ship->sensors->has(ResourceFlag::working))
        return ScanRange::sensorsBroken;
    return resourceIsOnline(ship->sensors) ? Flags<ScanRange>{} : ScanRange::sensorsOffline;
}

// What is shown in place of any name, if the sensors see nothing.
std::optional<std::string> blindText(const Ship* viewer, float level) {
    const Flags<ScanRange> trouble = sensorTrouble(viewer);
    if (trouble.has(ScanRange::sensorsBroken)) return stringsText(sensorsBrokenText);
    if (trouble || level <= 0) return stringsText(undetectedText);
    return {};
}

// Motion is easier to read than mass and size: it is exact half a level earlier.
constexpr float motionBonus = 0.5f;

float noisy(float value, float level) { return level > 0 ? value * scanNoiseFactor(1 - level) : 0; }

double degrees(double radians) { return radians * 180 / std::numbers::pi; }

}  // namespace

float scanSurfaceDistanceSq(const Ship* viewer, const Ship* other) {
    return viewer && other ? surfaceDistanceSq(viewer->object, other->object) : 0;
}

float scanSurfaceDistanceSq(const Ship* viewer, const WorldObject* other, ScanKind kind) {
    if (!viewer || !other || !isWorldObject(kind)) return 0;
    return surfaceDistanceSq(viewer->object, other->object);
}

Flags<ScanRange> scanRangeFlags(const Ship* ship, float distanceSq) {
    constexpr ScanRange groupBits[] = {ScanRange::weaponGroup0, ScanRange::weaponGroup1,
                                       ScanRange::weaponGroup2, ScanRange::weaponGroup3,
                                       ScanRange::weaponGroup4};
    Flags<ScanRange> bands = distanceSq > 2.5e9f ? ScanRange::beyond50000 : ScanRange::within50000;
    bands.set(ScanRange::under25000, distanceSq < 6.25e8f);
    bands.set(ScanRange::under20000, distanceSq < 4e8f);
    bands.set(ScanRange::under12500, distanceSq < 1.5625e8f);
    bands.set(ScanRange::under2500, distanceSq < 6.25e6f);
    for (size_t group = 0; group < weaponGroupCount; ++group) {
        const double range = ship->weaponGroups[group].range;
        bands.set(groupBits[group], static_cast<double>(distanceSq) < range * range);
    }
    return bands;
}

Flags<ScanRange> scanSensorRangeFlags(const Ship* ship, float distanceSq) {
    const Flags<ScanRange> trouble = sensorTrouble(ship);
    return trouble ? trouble : scanRangeFlags(ship, distanceSq);
}

std::string scanReadoutText(const Ship* viewer, const Ship* other, float level) {
    if (!viewer || !other) return "";
    if (auto blind = blindText(viewer, level)) return *blind;
    if (level >= 1.5f) return other->name;
    return level >= 0.5f ? other->className : stringsText(unidentifiedText);
}

std::string scanReadoutText(const Ship* viewer, const WorldObject* other, ScanKind kind,
                            float level) {
    if (!viewer || !other) return "";
    if (scanning->editorMode && isBody(kind)) return other->name;
    if (auto blind = blindText(viewer, level)) return *blind;
    return isWorldObject(kind) ? other->name : stringsText(unknownKindText);
}

bool scanCanSense(Ship* viewer, Ship* other) {
    return viewer && other && !sensorTrouble(viewer) &&
           shipDetectionLevel(viewer, other, false) > 0;
}

float scanNoiseFactor(float deficit) {
    return deficit < 0 ? 1 : 1 + randFloat(deficit) - deficit * 0.5f;
}

float scanNoisySpeed(const Ship* ship, float level) {
    return ship->object ? noisy(vectorLength(ship->object->localVelocity), level + motionBonus) : 0;
}

float scanNoisyMass(const Ship* ship, float level) { return noisy(ship->Mass, level); }
float scanNoisyDiameter(const Ship* ship, float level) { return noisy(ship->Diameter, level); }

std::string scanNoisyBearing(const Ship* ship, float level) {
    return ship->object ? scanBearing(ship, scanNoiseFactor(1 - (level + motionBonus))) : "";
}

std::string scanBearing(const Ship* ship, float noiseFactor) {
    if (!ship->object) return "";
    const Vector axis = ship->object->orientation.column(2) * noiseFactor;
    double heading = degrees(std::atan2(double{axis.z}, double{axis.x})) - 90;
    if (heading < 0) heading += 360;
    if (static_cast<int>(heading) != 0) heading = 360 - heading;
    double mark = degrees(std::asin(std::clamp(double{axis.y}, -1.0, 1.0)));
    if (static_cast<int>(mark) < 0) mark += 360;
    return textFormat("%03d-mark-%d", static_cast<int>(heading), static_cast<int>(mark));
}

int scanPeopleAboard(const Ship* ship) {
    return PeopleGetLiving(ship->crew.get()) + PeopleGetLiving(shipGetMarines(ship));
}

bool& scanEditorMode() { return scanning->editorMode; }
float& scanSystemNoise() { return scanning->systemNoise; }
