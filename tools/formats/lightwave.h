// Models and their animations, as LightWave 3D saves them.
//
// The game keeps meaning in surface names: "012_Wing_FIXED" belongs to a part that can be shot
// off, "Phot [Phot]" to a resource of the ship. The names are written as they are given.
#pragma once

#include "base/reader.h"
#include "math/vector.h"

#include <array>
#include <optional>
#include <string>

namespace make {

enum class Axis : uint16_t { x = 1, y = 2, z = 4 };
enum class Mapping { planar, cylindrical, spherical };

// An image laid over a surface from one direction.
struct Texture {
    std::string image;  // 8.3
    Mapping mapping = Mapping::planar;
    Axis axis = Axis::z;
    Vector size{1, 1, 1}, centre = {}, velocity = {};
    float wrapU = 1, wrapV = 1;
};

struct ModelSurface {
    std::string name;
    std::array<uint8_t, 3> colour{200, 200, 200};
    float luminosity = 0, diffuse = 1, specular = 0;  // 0..1
    bool doubleSided = false, transparent = false;
    std::optional<float> smoothAngle = {};  // radians; without it the surface shows its facets
    std::optional<Texture> texture = {}, alpha = {};
};

struct ModelPolygon {
    std::vector<uint16_t> points;  // clockwise, seen from outside
    uint16_t surface = 0;          // index into the model's surfaces
};

struct Model {
    std::vector<Vector> points;
    std::vector<ModelPolygon> polygons;
    std::vector<ModelSurface> surfaces;
};

Bytes packModel(const Model&);  // ".lwo"

struct MotionKey {
    int frame = 0;
    Vector position = {};
    float heading = 0, pitch = 0, bank = 0;  // degrees
    bool linear = false;                     // the way here from the key before; else a curve
};

struct SceneObject {
    std::string file = {};  // "dish.lwo"; empty for a joint that shows nothing
    std::string joint = "joint";
    int parent = 0;  // 1 for the first object, 0 for none
    Vector pivot = {};
    std::vector<MotionKey> keys{{}};
    bool repeats = false;  // else it stays at its last key
};

struct Scene {
    int firstFrame = 0, lastFrame = 0;
    float framesPerSecond = 30;
    std::vector<SceneObject> objects;
};

std::string packScene(const Scene&);  // ".lws"

}  // namespace make
