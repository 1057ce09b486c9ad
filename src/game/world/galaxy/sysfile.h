// The format of "*.sys" files: star systems that the editor writes and the map shows. They don't
// come to life as those of starsystem.h do. docs/systems.md has the layout.
#pragma once

#include "base/reader.h"
#include "base/ref.h"
#include "game/names.h"
#include "game/world/objectfile.h"
#include "math/location.h"
#include "math/vector.h"

#include <optional>

struct SysOrbit {
    float a = 0, b = 0;  // its semi-axes
    float firstAngle = 0, secondAngle = 0;
    float focusOffset = 0, period = 0;
    friend bool operator==(const SysOrbit&, const SysOrbit&) = default;
};

struct SysBody {
    ObjectType type = ObjectType::sun;  // or planet, moon, belt
    std::string name;
    std::string displayName;  // of the object definition that draws it
    std::string definition;   // empty when there is no such definition, and for belts
    int classCode = 0;
    Vector position;
    SysOrbit orbit;
    int parent = -1;  // an index into the same list
    int extra = 0;    // the caller's
};

// What hangs on a world object that is a sun, a planet or a moon.
struct BodyRecord {
    int classCode = 0;
    int slot = 0;  // a planet's number
    SysOrbit orbit;
    std::vector<Ref<WorldObject>> children;  // a sun's planets and second suns, a planet's moons
    Ref<WorldObject> companion;              // kept at the body, facing the camera: a sun's corona
    int coronaDraws = 0, coronaTime = 0;
};

struct SysFile {
    std::string name;
    Location location;
    std::vector<SysBody> bodies;  // each after its parent
};

// Nothing for a missing or foreign file. Of a damaged one, what comes before the damage.
std::optional<SysFile> sysFileParse(std::span<const uint8_t> bytes);
std::optional<SysFile> sysFileLoad(std::string_view fileName);
Bytes sysFileFormat(const SysFile& file);

// Suns first, then planets, then the rest.
std::vector<SysBody> systemReadSys(std::string_view fileName);
