// The junk that flies off when a system is destroyed.
//
// The models come from a box, a folder below "JUNKBOX" with nine classes: panels, rocks and ship
// parts, each large, medium and small. A piece is a world object that wears the hull's textures.
#pragma once

#include "engine3d/object.h"
#include "game/names.h"

#include <array>
#include <memory>
#include <string_view>
#include <vector>

constexpr int debrisClassCount = 9;

struct DebrisSet {
    std::array<std::vector<ObjectTree>, debrisClassCount> models;
};

// Where a system throws its junk from; made from the marks on the model.
struct DebrisEmitter {
    Vector start, direction;  // in the frame of the object; the direction is not normalised
    Ref<Object3D> object;
    float speed = 0, cone = 0;
    std::array<std::array<uint8_t, 3>, 3> counts{};  // [j][size] is of the class 3 j + size
};

// The box is shared: every piece that is spawned is a copy of its own.
std::shared_ptr<DebrisSet> debrisFindOrLoadBox(std::string_view folder);
void debrisFreeAll();

// Says where the next pieces start, and picks their textures from the system's polygons.
void debrisPickPolygons(const Vector& point, const Vector& direction, const Resource* resource,
                        const Object3D* object);
// Angles are radians, the lifetime seconds.
void debrisSpawn(int debrisClass, float amount, float spread, float speedAngle, float lifetime,
                 Ship* ship);
