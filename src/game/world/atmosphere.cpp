#include "game/world/atmosphere.h"

#include "base/state.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "engine3d/sprite.h"
#include "engine3d/targetview.h"
#include "engine3d/viewspace.h"
#include "game/core/bridge.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/terrain.h"
#include "game/world/puffs.h"

#include <algorithm>
#include <list>

namespace {

constexpr double fullFogDistanceSq = 1e10;
constexpr int mostDust = 10000;

struct Atmosphere {
    Ref<Object3D> body;
    ObjectTree model;
    AtmosphereShape shape;
    std::shared_ptr<PuffSet> puffs;
    Location location;
    float activationRadius = 0;

    bool isHere() const { return body && spaceIsCurrentLocation(location); }
    double reach(const Vector& point) const { return ellipsoidReach(body.get(), shape, point); }
};

struct Atmospheres {
    std::list<Atmosphere> all;  // newest first
};
ProgramState<Atmospheres> atmospheres;

double fourthPower(double x) { return x * x * x * x; }

// From within, the gas between the eye and the point counts: there is little of it on the way out.
double gasOnTheWay(const AtmosphereShape& shape, const Vector& sight) {
    const double way =
        vectorLength({sight.x / shape.radii.x, sight.y / shape.radii.y, sight.z / shape.radii.z});
    return std::min(1.0, way / 2);
}

// The gas is densest where one looks straight down through it, and clear at its rim.
double opacityAt(const AtmosphereShape& shape, const Vector& point, const Vector& eye) {
    const Vector sight = eye - point;
    const double facing = vectorDot(sight, point);
    const double most = vectorLengthSquared(
        {sight.x * shape.radii.x, sight.y * shape.radii.y, sight.z * shape.radii.z});
    double opacity = 1 - 1 / (vectorLengthSquared(sight) + 1);
    if (facing * facing < most) opacity *= facing * facing / most;
    if (facing < 0) opacity *= gasOnTheWay(shape, sight);
    if (shape.flags.has(AtmosphereFlag::suddenFalloff)) opacity = 1 - fourthPower(1 - opacity);
    if (shape.flags.has(AtmosphereFlag::gradualFalloff)) opacity = fourthPower(opacity);
    return opacity;
}

void shadeForEye(Atmosphere& atmosphere, const Vector& eyeInWorld) {
    Object3D& model = *atmosphere.model;
    Vector eye;
    worldToObject(eye, &model, eyeInWorld);
    const double depth = std::clamp((1 - atmosphere.reach(eyeInWorld)) * 16, 0.0, 1.0);
    model.pointWeights.clear();
    for (const Vector& point : model.points)
        model.pointWeights.push_back(static_cast<float>(
            (1 - depth) * opacityAt(atmosphere.shape, point, eye) + depth * 0.25));
}

const Ship* playersTargetAt(const Object3D* body) {
    const Ship* const player = shipGetPlayer();
    const Ship* const target = player && player->target ? player->target->ship.get() : nullptr;
    return target && target->object == body ? target : nullptr;
}

void atmosphereUpdateOne(Atmosphere& atmosphere, const Vector& eye) {
    Object3D* const body = atmosphere.body.get();
    const Ship* const target = playersTargetAt(body);
    const bool inRange = atmosphere.activationRadius == 0 ||
                         vectorDistance(eye, body->position) <= atmosphere.activationRadius;
    if (!inRange && !target) return;

    atmosphere.model->position = body->position;
    atmosphere.model->orientation = body->orientation;
    if (!atmosphere.shape.flags.has(AtmosphereFlag::opaque)) shadeForEye(atmosphere, eye);

    polySaveMipControls();
    if (const auto box = bridge().hudGetTargetViewRect(); target && box.width > 0)
        polySetTargetView(body, box.x, box.y, box.x + box.width, box.y + box.height,
                          spaceGetShipRadius(target));
    polyDrawObject(atmosphere.model.get(), inRange ? 0u : polyDrawTargetOnly);
    polyRestoreMipControls();
    polyClearTargetView();
}

bool isBeingDrawn(const Atmosphere& atmosphere) {
    const Object3D* drawn = polyGetCurrentObject();
    while (drawn && drawn->parent) drawn = drawn->parent;
    return drawn == atmosphere.model.get() || drawn == atmosphere.body.get();
}

void applyFogColor(const Vector& color) {
    const auto level = [](float part) {
        return static_cast<int>(std::clamp(part, 0.f, 1.f) * 255);
    };
    d3d_SetFogColour(level(color.x), level(color.y), level(color.z));
    spriteSetTintColour(level(color.x), level(color.y), level(color.z));
}

}  // namespace

double ellipsoidReach(const Object3D* body, const AtmosphereShape& shape, const Vector& point) {
    Vector local;
    worldToObject(local, body, point);
    double reach = 0;
    for (int axis = 0; axis < 3; ++axis) {
        if (shape.radii[axis] == 0) return HUGE_VAL;
        const double part = double(local[axis]) / shape.radii[axis];
        reach += part * part;
    }
    return reach;
}

void atmosphereCreate(Object3D* body, const AtmosphereShape& shape, const Location& location,
                      float activationRadius) {
    ObjectTree model(objectLoad(shape.model, 0, 0, 0));
    if (!model) return;
    if (!shape.flags.has(AtmosphereFlag::opaque))
        for (Polygon& polygon : model->polygons) polygon.kind = kindTranslucent;
    if (shape.maxTransparency > 0) model->visibility = std::min(shape.maxTransparency, 1.0f);

    Atmosphere& atmosphere = atmospheres->all.emplace_front();
    atmosphere.body = body;
    atmosphere.model = std::move(model);
    atmosphere.shape = shape;
    atmosphere.shape.maxFog = std::min(shape.maxFog, 1.0f);
    atmosphere.shape.dustCount = std::clamp(shape.dustCount, 0, mostDust);
    if (!shape.puffGraphic.empty()) atmosphere.puffs = puffsLoadSet(shape.puffGraphic);
    atmosphere.location = locationMasked(location);
    atmosphere.activationRadius = activationRadius;
}

void atmosphereForgetBody(const Object3D* body) {
    atmospheres->all.remove_if([body](const Atmosphere& one) { return one.body == body; });
}

void atmosphereFree() { atmospheres->all.clear(); }

void atmosphereUpdate() {
    Vector eye;
    polyGetViewPosition(eye);
    for (Atmosphere& atmosphere : atmospheres->all)
        if (atmosphere.isHere()) atmosphereUpdateOne(atmosphere, eye);
}

int atmosphereValueAt(const Vector& point) {
    for (const Atmosphere& atmosphere : atmospheres->all) {
        if (!atmosphere.isHere() || atmosphere.reach(point) >= 1) continue;
        puffsSelectSet(atmosphere.puffs);
        return atmosphere.shape.dustCount;
    }
    puffsSelectSet(nullptr);
    return 0;
}

int atmosphereFogValue(const Vector& point, bool applyColor) {
    Vector eye;
    polyGetViewPosition(eye);
    for (const Atmosphere& atmosphere : atmospheres->all) {
        if (!atmosphere.isHere()) continue;
        // A body lies in the thick of its own gas, but is seen through that around the camera, and
        // so is what lies beyond the gas.
        double reach = atmosphere.reach(point);
        if (reach >= 1 || isBeingDrawn(atmosphere)) reach = atmosphere.reach(eye);
        double fog = reach < 1 ? atmosphere.shape.thickness * (1 - reach) : 0;
        if (fog <= 0) continue;
        const double distanceSq = vectorLengthSquared(point - eye);
        const bool thinned = !applyColor && distanceSq < fullFogDistanceSq;
        if (thinned) fog *= distanceSq / fullFogDistanceSq;
        fog = std::clamp(double(atmosphere.shape.maxFog), 0.0, fog);
        if (applyColor && fog > 0) applyFogColor(atmosphere.shape.fogColor);
        const int value = std::max(static_cast<int>(std::lround(fog * 255)), thinned ? 1 : 0);
        if (value > 0) return value;
    }
    return 0;
}
