#include "game/weapon/effects/pointmgr.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/viewspace.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/locations.h"
#include "math/fastmath.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

namespace {

constexpr float brightest = 0.99998474f;
constexpr float farthestPoint = 20000, farthestEmitter = 10000;  // view depths
constexpr float depthPerPoint = 2500;  // an emitter gives one point more for each, coming nearer
constexpr int mostPointsAtOnce = 100;
constexpr int screenMargin = 3;
constexpr int depthStep = 2;  // between two entries of the blend table
constexpr float pi = std::numbers::pi_v<float>;

enum class Attached { no, toObject, toChain };

struct GlowPoint {
    Vector position, velocity;
    int age = 0, lifetime = 0;
    Flags<GlowFlag> flags;
    PlasmaFrames frames;
    float intensity = 0, intensityRate = 0;
    Location location;
    Attached attached = Attached::no;
    Ref<Object3D> object;
    int screenX = 0, screenY = 0;
};

struct PlasmaEmitter {
    NewPlasmaEmitter settings;  // its pointers are not kept
    Ref<Ship> ship;
    Ref<Object3D> frameObject, modelObject;
    bool active = true;
    float accumulator = 0;
    std::optional<int> lastFrame;
    Vector lastPosition;
    std::optional<PlasmaFrames> frames;  // read at first use
};

struct Glow {
    std::vector<GlowPoint> points;
    std::vector<PlasmaEmitter> emitters;
    DecorRandom random;
};
MissionState<Glow> glow;

struct GlowOptions {
    bool particleMode = true;
};
ProgramState<GlowOptions> options;

Vector worldPosition(const GlowPoint& point) {
    const Object3D* object = point.object.get();
    if (!object) return point.position;
    if (point.attached == Attached::toObject)
        return object->orientation * (point.position - object->pivot) + object->position;
    Vector position;
    objectToWorld(position, object, point.position);
    return position;
}

// --- Points -------------------------------------------------------------------------------------

void fade(GlowPoint& point, float seconds) {
    if (point.intensityRate == 0) return;
    point.intensity += point.intensityRate * seconds;
    if (point.intensity >= 0 && point.intensity < 1) return;
    point.intensity = point.intensity < 0 ? 0 : brightest;
    point.intensityRate = 0;
}

void drift(GlowPoint& point, float seconds) {
    point.velocity -= point.velocity * (0.01f * seconds);
    const int axis = glow->random.next() & 3;
    if (axis < 3) point.velocity[axis] *= glow->random.below(seconds) + 1 - seconds / 2;
}

bool isOver(const GlowPoint& point) {
    const bool orphan = point.attached != Attached::no && !point.object;
    return point.lifetime < point.age || point.flags.has(GlowFlag::removed) || orphan;
}

// --- Emitters -----------------------------------------------------------------------------------

bool isEmitting(const PlasmaEmitter& emitter) {
    const Ship* ship = emitter.ship.get();
    return emitter.active && shipIsValid(ship) && !ship->flags.has(ShipState::hidden) &&
           spaceIsCurrentLocation(ship->location) &&
           !objectIsPolygonHidden(emitter.modelObject.get(), emitter.settings.polygon);
}

Vector pointInFrame(const PlasmaEmitter& emitter) {
    const Object3D* model = emitter.modelObject.get();
    const int polygon = emitter.settings.polygon;
    const bool anchored = polygon >= 0 && polygon < model->polygons.size() &&
                          model->polygons[polygon].vertexCount > 0;
    Vector point;
    objectPointToAncestor(
        point, emitter.frameObject.get(),
        anchored ? model->point(model->polygons[polygon], 0) : emitter.settings.localPosition,
        model);
    return point;
}

Vector drawVelocity(const PlasmaEmitter& emitter) {
    const NewPlasmaEmitter& settings = emitter.settings;
    const Vector axis = vectorNormalized(settings.direction);
    Vector across, direction = settings.direction;
    vectorAnyPerpendicular(axis, across);
    vectorRotateAxis(direction, across, glow->random.below(settings.spread) - settings.spread / 2);
    vectorRotateAxis(direction, axis, glow->random.below(2 * pi) - pi);
    const Object3D* frame = emitter.frameObject.get();
    objectDirectionToAncestor(direction, frame, direction, emitter.modelObject.get());
    if (frame) objectDirectionToWorld(direction, frame, direction);
    return direction * (glow->random.below(0.4f) + 0.8f) + emitter.modelObject->velocity;
}

void emit(PlasmaEmitter& emitter, float seconds) {
    const NewPlasmaEmitter& settings = emitter.settings;
    Vector position = pointInFrame(emitter);
    if (vectorLengthSquared(position) < 0.01) return;
    emitter.accumulator += glow->random.below(seconds * settings.rate * 2);
    const float due = std::floor(emitter.accumulator);
    if (!(due >= 1)) return;
    emitter.accumulator -= due;

    if (emitter.frameObject) objectToWorld(position, emitter.frameObject.get(), position);
    const int frame = mainGetFrameCount();
    const Vector start = emitter.lastFrame == frame - 1 ? emitter.lastPosition : position;
    emitter.lastPosition = position;
    emitter.lastFrame = frame;

    Vector inView;
    worldToView(position, inView);
    const float density = std::max((farthestEmitter - inView.z) / depthPerPoint, 0.0f);
    const int count = static_cast<int>(std::min<float>(mostPointsAtOnce, due * density));
    if (count > 0 && !emitter.frames)
        emitter.frames = plasmaLoadFrames(settings.color.x, settings.color.y, settings.color.z);
    for (int k = 0; k < count; ++k) {
        const float along = static_cast<float>(k) / static_cast<float>(count);
        pointmgrAddPoint({.position = start + (position - start) * along,
                          .velocity = drawVelocity(emitter),
                          .frames = *emitter.frames,
                          .intensity = settings.intensity,
                          .intensityRate = settings.intensityRate,
                          .lifetime = settings.lifetime,
                          .flags = settings.large ? GlowFlag::large : Flags<GlowFlag>(),
                          .location = emitter.ship->location});
    }
}

// --- Drawing ------------------------------------------------------------------------------------

void findOnScreen(GlowPoint& point, const Camera& camera, const BackBufferLock& buffer) {
    point.flags.clear(GlowFlag::visible);
    if (!spaceIsCurrentLocation(point.location)) return point.flags.set(GlowFlag::removed);
    Vector inView, projected;
    worldToView(worldPosition(point), inView);
    viewProjectPointZ(inView, projected);
    const auto within = [](float at, int half) {
        return std::round(at) >= screenMargin &&
               std::round(at) < static_cast<float>(2 * half - screenMargin);
    };
    if (!(projected.z > 0) || !within(projected.x, camera.halfWidthScaled) ||
        !within(projected.y, camera.halfHeightScaled))
        return;
    point.screenX = static_cast<int>(std::lround(projected.x)) + camera.screenXScaled;
    point.screenY = static_cast<int>(std::lround(projected.y)) + camera.screenYScaled;
    if (point.screenX < 0 || point.screenX >= buffer.width || point.screenY < 0 ||
        point.screenY >= buffer.height)
        return;
    const int depth = plasmaBufferDepth(projected.z);
    if (depth == 0) return;
    // Far away one step of depth is more than a spark's height above the hull that it comes from.
    if (buffer.depth &&
        depthRead(buffer.depth, buffer.depthPitch, point.screenX, point.screenY) + depthStep <
            depth)
        return;
    point.flags.set(inView.z > farthestPoint ? GlowFlag::removed : GlowFlag::visible);
}

// Each frame is twice as bright as the one before.
int frameFor(const GlowPoint& point) {
    const float squared = point.intensity * point.intensity, light = squared * squared;
    const int index = light < 1.0f / 128 ? 0 : 8 + std::ilogb(light);
    return point.flags.has(GlowFlag::large) ? index : index / 2;
}

bool isAtOrBelow(const Object3D* object, const Object3D* root) {
    for (; object; object = object->parent)
        if (object == root) return true;
    return false;
}

}  // namespace

void pointmgrAddPoint(const NewGlowPoint& point) {
    if (!options->particleMode || !cameraGetCurrent()) return;
    const Attached attached = point.attachedObject  ? Attached::toObject
                              : point.attachedChain ? Attached::toChain
                                                    : Attached::no;
    glow->points.push_back(
        {.position = point.position,
         .velocity = point.velocity,
         .lifetime = point.lifetime,
         .flags = point.flags,
         .frames = point.frames,
         .intensity = std::clamp(point.intensity, 0.0f, brightest),
         .intensityRate = point.intensityRate,
         .location = point.location,
         .attached = attached,
         .object = point.attachedObject ? point.attachedObject : point.attachedChain});
}

void pointmgrAddEmitter(const NewPlasmaEmitter& given) {
    PlasmaEmitter& emitter = glow->emitters.emplace_back();
    NewPlasmaEmitter& settings = emitter.settings = given;
    emitter.ship = std::exchange(settings.ship, nullptr);
    emitter.frameObject = std::exchange(settings.frameObject, nullptr);
    emitter.modelObject = std::exchange(settings.modelObject, nullptr);
    settings.rate *= given.large ? 0.5f : 2;
    settings.intensityRate *= given.large ? 2 : 4;
    settings.lifetime /= given.large ? 2 : 4;
    if (given.large) debugPrint("Plasma emitter found.");
}

void pointmgrShowEmitters(const Object3D* object, bool shown) {
    if (!object) return;
    for (PlasmaEmitter& emitter : glow->emitters)
        if (emitter.frameObject == object || emitter.modelObject == object) emitter.active = shown;
}

void pointmgrDetachObject(Object3D* object) {
    if (!object) return;
    for (GlowPoint& point : glow->points) {
        if (!isAtOrBelow(point.object.get(), object)) continue;
        point.position = worldPosition(point);
        point.attached = Attached::no;
        point.object.reset();
    }
    std::erase_if(glow->emitters, [object](const PlasmaEmitter& emitter) {
        return isAtOrBelow(emitter.modelObject.get(), object) ||
               isAtOrBelow(emitter.frameObject.get(), object);
    });
}

void pointmgrInit() { pointmgrFreeAll(); }

void pointmgrUpdate() {
    const int step = mainGetFrameTimeMs();
    const float seconds = static_cast<float>(step) / 1000;
    for (GlowPoint& point : glow->points) point.age += step;
    std::erase_if(glow->points, isOver);
    for (GlowPoint& point : glow->points) {
        point.position += point.velocity * seconds;
        fade(point, seconds);
        if (point.flags.has(GlowFlag::drifting)) drift(point, seconds);
    }
    std::erase_if(glow->emitters, [](const PlasmaEmitter& each) { return !each.modelObject; });
    for (PlasmaEmitter& emitter : glow->emitters)
        if (isEmitting(emitter)) emit(emitter, seconds);
}

void pointmgrDrawAll() {
    const Camera* camera = cameraGetCurrent();
    if (glow->points.empty() || !camera) return;
    const BufferAccess buffer(lockColourAndDepth, lockColour);
    if (!buffer) return;
    for (GlowPoint& point : glow->points) {
        findOnScreen(point, *camera, d3d_BackBuffer());
        if (point.flags.has(GlowFlag::visible))
            plasmaDraw(buffer, point.frames, frameFor(point), point.screenX, point.screenY);
    }
}

void pointmgrFreeAll() {
    glow->points.clear();
    glow->emitters.clear();
}

size_t pointmgrCount() { return glow->points.size(); }

bool pointmgrGetParticleMode() { return options->particleMode; }
void pointmgrSetParticleMode(bool on) { options->particleMode = on; }
