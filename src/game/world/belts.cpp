#include "game/world/belts.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/poly.h"
#include "engine3d/viewspace.h"
#include "game/core/clock.h"
#include "game/core/files.h"
#include "game/ship/show/effects.h"
#include "game/weapon/effects/plasma.h"
#include "game/world/galaxy/locations.h"
#include "game/world/polygoncolor.h"
#include "game/world/rockhits.h"
#include "math/fastmath.h"

#include <algorithm>
#include <list>
#include <numbers>

namespace {

constexpr int sectors = 8, sectorAngle = fastTurn / sectors;
constexpr int axisCount = 1024;
constexpr int mostRocksPerSector = 0x10000;
constexpr size_t collidingLevels = 3;
constexpr size_t mostDots = 16383;
constexpr int screenMargin = 3;

struct RockLevel {
    ObjectTree object;
    float distance = 0;  // up to which it is shown
};
using RockModel = std::vector<RockLevel>;  // nearest first

struct Track {
    float radius = 0;
    double speed = 0;  // of fastTurn in a second
    int rocksPerSector = 0;
    uint32_t seedBase = 0;
    std::vector<RockModel> models;
    std::vector<Vector> axes;
    std::vector<uint8_t> alive;
    std::optional<PlasmaFrames> glow;
};

struct Belt {
    Ref<Object3D> body;
    Location location;
    float spacing = 0, thickness = 0, visibilityRadius = 0;
    bool hasDots = true;
    std::vector<Track> tracks;
};

struct Dot {
    Vector position;
    const PlasmaFrames* glow;
};

// One model shows many rocks, so it is put in its place anew for each.
struct NearRock {
    Object3D* model;
    Vector position;
    Matrix orientation;
};

struct Belts {
    std::list<Belt> all;
    std::vector<NearRock> near;  // of this frame, like the dots
    std::vector<Dot> dots;
};
ProgramState<Belts> belts;

// --- Loading ------------------------------------------------------------------------------------

// A file's name tells its distance from the third letter on: "r_4000.lwo". Empty after a failure.
RockModel loadRockModel(const std::string& folder) {
    RockModel model;
    for (const std::string& file : fileListSorted(folder + "\\*.lwo")) {
        ObjectTree object(objectLoad(folder + "\\" + file, 0, 0, 0));
        if (!object) return {};
        const int distance = textLeadingInt(std::string_view(file).substr(2));
        model.push_back({std::move(object), static_cast<float>(distance)});
    }
    std::ranges::stable_sort(model, {}, &RockLevel::distance);
    return model;
}

bool beltFindRockModels(Track& track, const std::string& folder) {
    const auto names = dirListSorted(folder);
    for (auto name = names.rbegin(); name != names.rend(); ++name) {
        track.models.push_back(loadRockModel(folder + "\\" + *name));
        if (track.models.back().empty()) return false;
    }
    return !track.models.empty();
}

void scatterRocks(Track& track, int rocksPerSector) {
    track.rocksPerSector = std::clamp(rocksPerSector, 0, mostRocksPerSector);
    track.alive.assign(static_cast<size_t>(sectors * track.rocksPerSector), 1);
    track.axes.resize(axisCount);
    for (Vector& axis : track.axes) {
        for (int k = 0; k < 3; ++k) axis[k] = randFloat(20) - 10;
        vectorNormalize(axis);
    }
}

// --- Each frame ---------------------------------------------------------------------------------

// What a sector's seed says of one rock.
struct Rock {
    float radius, height;
    int angle;
    size_t model, axis;
    float spinRate;
};

Rock nextRock(const Belt& belt, const Track& track, int sectorStart) {
    Rock rock;
    rock.radius = randFloat(belt.spacing) + track.radius;
    rock.angle = sectorStart + (randNext() & (sectorAngle - 1));
    rock.model =
        static_cast<size_t>(fastFloatToInt(randFloat(static_cast<float>(track.models.size() - 1))));
    rock.axis = static_cast<size_t>(randNext() & (axisCount - 1));
    rock.spinRate = randFloat(32768);
    rock.height = randFloat(belt.thickness) - belt.thickness / 2;
    return rock;
}

// The number of levels when it is too far for all of them.
size_t beltDetailLevel(const RockModel& model, double distanceSq) {
    size_t level = 0;
    while (level < model.size() &&
           double(model[level].distance) * model[level].distance <= distanceSq)
        ++level;
    return level;
}

void addDot(const Vector& position, const PlasmaFrames* glow) {
    if (belts->dots.size() == mostDots) belts->dots.pop_back();
    belts->dots.push_back({position, glow});
}

class TrackPass {
public:
    TrackPass(const Belt& belt, Track& track, const Vector& eye, double time)
        : belt_(belt),
          track_(track),
          eye_(eye),
          centre_(belt.body->position),
          frame_(belt.body->orientation),
          time_(time) {}

    void run() {
        if (!track_.glow) makeGlow();
        const auto rotation = static_cast<int>(std::fmod(time_ * track_.speed, fastTurn));
        auto alive = track_.alive.begin();
        for (int sector = 0; sector < sectors; ++sector) {
            randPushSeed(track_.seedBase + 1 + 2 * static_cast<uint32_t>(sector));
            for (int i = 0; i < track_.rocksPerSector; ++i, ++alive) {
                const Rock rock = nextRock(belt_, track_, rotation + sector * sectorAngle);
                if (*alive) *alive = place(rock);
            }
            randPopSeed();
        }
    }

private:
    void makeGlow() {
        const auto& polygons = track_.models.front().front().object->polygons;
        const Vector color = polygons.empty() ? Vector{1, 1, 1} : polygonColor(polygons[0]).unit();
        track_.glow = plasmaLoadFrames(color.x, color.y, color.z);
    }

    // False when the rock is destroyed.
    bool place(const Rock& rock) {
        const float x = fastSin(rock.angle) * rock.radius, z = fastCos(rock.angle) * rock.radius;
        const Vector position = frame_ * Vector{x, rock.height, z} + centre_;
        const RockModel& model = track_.models[rock.model];
        const size_t level = beltDetailLevel(model, vectorLengthSquared(position - eye_));
        if (level == model.size()) {
            if (belt_.hasDots) addDot(position, &*track_.glow);
            return true;
        }

        Object3D& object = *model[level].object;
        matrixFromFastAxisAngle(object.orientation, fastFloatToInt(rock.spinRate * time_),
                                track_.axes[rock.axis]);
        object.position = position;
        const auto turnRate = static_cast<float>(track_.speed * 2 * std::numbers::pi / fastTurn);
        const Vector velocity = frame_ * Vector{z * turnRate, 0, -x * turnRate};

        // Hits draw from the game's running sequence, which has to come out advanced.
        const uint32_t sectorSeed = randGetSeed();
        randPopSeed();
        const bool survives = meet(object, velocity, level < collidingLevels);
        randPushSeed(sectorSeed);
        return survives;
    }

    bool meet(Object3D& rock, const Vector& velocity, bool near) const {
        if (!beltRockCollisions(rock, velocity, belt_.location, near)) {
            belts->near.push_back({&rock, rock.position, rock.orientation});
            return true;
        }
        effectAttachToObject({.position = rock.position,
                              .location = belt_.location,
                              .size = 8 * std::sqrt(rock.radius),
                              .light = true,
                              .kind = ExplosionClass::fire1});
        return false;
    }

    const Belt& belt_;
    Track& track_;
    const Vector eye_, centre_;
    const Matrix frame_;
    const double time_;
};

void drawDot(const Dot& dot, const Camera& camera, const BufferAccess& buffer) {
    Vector projected;
    worldProjectPointZ(dot.position, projected);
    const auto within = [](float at, int half) {
        return at >= screenMargin && at < static_cast<float>(2 * half - screenMargin);
    };
    if (!(projected.z > 0) || !within(projected.x, camera.halfWidthScaled) ||
        !within(projected.y, camera.halfHeightScaled))
        return;
    const int x = static_cast<int>(projected.x) + camera.screenXScaled;
    const int y = static_cast<int>(projected.y) + camera.screenYScaled;
    const int depth = plasmaBufferDepth(projected.z);
    if (depth == 0 || !buffer.contains(x, y)) return;
    const BackBufferLock& lock = d3d_BackBuffer();
    if (lock.depth && depthRead(lock.depth, lock.depthPitch, x, y) < depth) return;
    plasmaDraw(buffer, *dot.glow, 0, x, y);
}

}  // namespace

bool beltCreateForBody(Object3D* body, const BeltShape& shape, const Location& location) {
    const size_t count = shape.folders.size();
    if (count == 0 || shape.rocksPerSector.size() != count || shape.speeds.size() != count)
        return false;
    Belt belt;
    belt.body = body;
    belt.location = locationMasked(location);
    belt.spacing = (shape.outerRadius - shape.innerRadius) / static_cast<float>(count);
    belt.thickness = shape.height;
    belt.visibilityRadius = shape.visibilityRadius;
    belt.hasDots = !shape.noParticles;
    for (size_t i = 0; i < count; ++i) {
        Track& track = belt.tracks.emplace_back();
        track.radius = shape.innerRadius + static_cast<float>(i) * belt.spacing;
        track.speed = shape.speeds[i] * fastTurn / 360;
        track.seedBase = static_cast<uint32_t>(randNext() | 1);
        if (!beltFindRockModels(track, shape.folders[i])) {
            logMissing("rocks", shape.folders[i]);
            return false;
        }
        scatterRocks(track, shape.rocksPerSector[i]);
    }
    belts->all.push_back(std::move(belt));
    return true;
}

void beltForgetBody(const Object3D* body) {
    if (belts->all.remove_if([body](const Belt& belt) { return belt.body == body; }) == 0) return;
    belts->near.clear();
    belts->dots.clear();
}

void beltFreeAll() { *belts = {}; }

void beltCollideAll() {
    belts->near.clear();
    belts->dots.clear();
    if (belts->all.empty()) return;
    Vector eye;
    polyGetViewPosition(eye);
    const double time = clockGetGameTime();
    for (Belt& belt : belts->all) {
        if (!belt.body || !spaceIsCurrentLocation(belt.location)) continue;
        if (belt.visibilityRadius != 0 &&
            vectorDistance(eye, belt.body->position) > belt.visibilityRadius)
            continue;
        for (Track& track : belt.tracks) TrackPass(belt, track, eye, time).run();
    }
}

void beltDrawAll() {
    for (const NearRock& rock : belts->near) {
        rock.model->position = rock.position;
        rock.model->orientation = rock.orientation;
        polyDrawObject(rock.model, 0);
    }
    belts->near.clear();
}

void beltDrawParticles() {
    const Camera* const camera = cameraGetCurrent();
    if (belts->dots.empty() || !camera) return;
    if (const BufferAccess buffer(lockColourAndDepth, lockColour); buffer)
        for (const Dot& dot : belts->dots)
            if (*dot.glow) drawDot(dot, *camera, buffer);
    belts->dots.clear();
}
