#include "game/weapon/effects/amfp.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/poly.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/arcs.h"
#include "game/weapon/effects/glowmodel.h"
#include "game/weapon/fire.h"
#include "game/weapon/rayhit.h"
#include "game/weapon/shipshape.h"
#include "game/world/galaxy/locations.h"
#include "math/fastmath.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr int mostFrames = 16;
constexpr float fullStretch = 12000;
constexpr int loopFade = 100;

struct Frame {
    ObjectTree model;
    std::vector<float> loadedZ;
};

struct Emitters {
    std::vector<Frame> frames;
    DecorRandom random;
};
MissionState<Emitters> emitters;

void loadFrames() {
    for (int number = 0; number < mostFrames; ++number) {
        ObjectTree model = glowModelLoad(textFormat("amfp%2.2d", number));
        const float largestZ = model ? glowModelLargestZ(*model) : 0;
        if (largestZ <= 0) break;
        objectSetRenderValue(model.get(), 1);
        Frame& frame = emitters->frames.emplace_back(Frame{std::move(model), {}});
        frame.model->pointWeights.clear();
        for (const Vector& point : frame.model->points) {
            // Clear at the muzzle, densest half way, a quarter of that at the tip.
            const float along = point.z / largestZ;
            frame.loadedZ.push_back(point.z);
            frame.model->pointWeights.push_back(
                std::clamp(-3.5f * along * along + 3.75f * along, 0.0f, 1.0f));
        }
    }
    if (!emitters->frames.empty()) return;
    debugPrint("***   WARNING   ***  Unable to find amfp00.lwo.");
    logMissing("model", "objects\\amfp00.lwo");
}

WeaponRay drawRay(const AmfpEmitter& emitter, bool quiet) {
    const WeaponMount* mount = emitter.mount;
    const MountPose pose = mountWorldPose(emitter.ship, mount);
    Vector direction = vec3dToFloats(pose.axis), across;
    vectorAnyPerpendicular(direction, across);
    vectorRotateAxis(across, direction, randFloat(2 * std::numbers::pi_v<float>));
    vectorRotateAxis(direction, across, randFloat(mount->arc));
    return {
        .shooter = emitter.ship,
        .origin = vec3dToFloats(pose.position),
        .direction = direction,
        .range = mount->group->range,
        .damage = static_cast<float>(resourceGetParentOutput(mount->system) * mainGetFrameTime()),
        .flags = quiet ? RayFlag::quiet : Flags<RayFlag>(),
        .forceLocal = true};
}

// Each machine lets the rays hurt its own ships.
void spray(const WeaponRay& ray) {
    for (Ship& ship : ships()) {
        if (!shipIsValid(ray.shooter)) return;
        if (&ship == ray.shooter || netIsRemoteObject(&ship) || ship.scenes.empty() ||
            !shipCanBeHit(&ship) || !spaceIsCurrentLocation(ship.location) ||
            !shipNearRay(&ship, ray.origin, ray.direction, ray.range))
            continue;
        damageStatsSetSource(ray.shooter, true);
        const HullForRays hull(&ship);
        Object3D* shield = resourceIsOnline(ship.shields) ? shipShieldObject(&ship) : nullptr;
        if (!shield || weaponBeamHitShip(&ship, shield, ray).outcome == RayOutcome::missed)
            weaponBeamHitShip(&ship, ship.object, ray);
    }
}

void drawFrame(const Frame& frame, Object3D& ship, float life) {
    Object3D& model = *frame.model;
    const float stretch = std::min(10 * life, 1.0f) * fullStretch;
    for (int i = 0; i < model.points.size(); ++i)
        model.points[i].z = frame.loadedZ[static_cast<size_t>(i)] * stretch;
    glowModelSetRadius(model, stretch);
    objectSetVisibility(&model, life <= 0.9f ? 0.75f : (1 - life) * 0.75f);

    const float shipRadius = std::exchange(ship.radius, std::max(ship.radius, stretch));
    objectAttach(&ship, &model);
    polyDrawObject(&ship, 0);
    objectDetach(&model);
    ship.radius = shipRadius;
}

}  // namespace

void amfpLaunch(WeaponMount* mount) {
    if (emitters->frames.empty()) loadFrames();
    Ship* ship = mount->group->ship;
    const double now = mainGetFrameStartTime();
    ship->amfp = std::make_shared<AmfpEmitter>(
        AmfpEmitter{ship, mount, now, now + resourceGetCharge(mount->system->parent)});
    weaponMountPlayFireSound(mount);
}

AmfpEmitter* shipGetAmfp(const Ship* ship) { return ship ? ship->amfp.get() : nullptr; }

bool amfpIsExpired(const AmfpEmitter* emitter) {
    return mainGetFrameStartTime() >= emitter->endTime;
}

void amfpFree(AmfpEmitter* emitter) {
    if (!emitter) return;
    WeaponMount* mount = emitter->mount;
    emitter->ship->amfp.reset();
    resourceUse(mount->system);
    resourceSetCharge(mount->system, 0);
    sfxStopAt(mountSoundTarget(mount, true), SoundId::antimatterField, loopFade);
}

void amfpUpdate() {
    // Only one ray in eight is heard and seen where it hits.
    const bool quiet = emitters->random.next() % 8 != 0;
    for (const Ship& ship : ships())
        if (ship.amfp && spaceIsCurrentLocation(ship.location)) spray(drawRay(*ship.amfp, quiet));
}

void amfpPurgeExpired() {
    for (const Ship& ship : ships())
        if (ship.amfp && amfpIsExpired(ship.amfp.get())) amfpFree(ship.amfp.get());
}

void amfpDrawAll() {
    for (const Ship& ship : ships()) {
        const AmfpEmitter* emitter = ship.amfp.get();
        if (!emitter || amfpIsExpired(emitter) || !spaceIsCurrentLocation(ship.location)) continue;
        const double life = (mainGetFrameStartTime() - emitter->startTime) /
                            (emitter->endTime - emitter->startTime);
        for (const Frame& frame : emitters->frames)
            drawFrame(frame, *ship.object, static_cast<float>(life));
    }
}

void amfpFreeFrames() { emitters->frames.clear(); }
