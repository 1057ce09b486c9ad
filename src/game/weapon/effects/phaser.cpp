#include "game/weapon/effects/phaser.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ai/gunnery/bearing.h"
#include "game/core/debug.h"
#include "game/core/events.h"
#include "game/core/files.h"
#include "game/core/frametime.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/weapon/arcs.h"
#include "game/weapon/effects/phaserlook.h"
#include "game/weapon/fire.h"
#include "game/weapon/shipshape.h"
#include "game/world/galaxy/locations.h"

#include <deque>

namespace {

constexpr std::string_view typesFile = "phasrtex.dat";
constexpr float firstBeamLength = 10, boltLength = 800;
constexpr float beyondAimPoint = 500;
constexpr float lightIntensity = 800, lightRange = 2048;
constexpr int brownOutMs = 3000;
constexpr float brownOutFactor = 0.9f;
constexpr float stressPerShot = 0.02f;

struct Phasers {
    std::deque<PhaserType> types;  // the file's last line first
    FlightList<PhaserBeam> beams;
};
MissionState<Phasers> phasers;

// Every shot lowers the generators further; they recover some time after the last one.
void brownOut(Ship& ship) {
    if (ship.brownOutEvent && eventIsPending(ship.brownOutEvent)) {
        eventReschedule(ship.brownOutEvent, brownOutMs);
    } else {
        ship.brownOutEvent = eventAdd(
            [owner = Ref(&ship), before = ship.generators] {
                if (!owner) return;
                for (size_t i = 0; i < before.size(); ++i)
                    if (before[i] && owner->generators[i])
                        owner->generators[i]->outputFactor = before[i]->outputFactor;
                owner->brownOutEvent = {};
            },
            brownOutMs);
    }
    for (std::optional<Generator>& generator : ship.generators)
        if (generator) generator->outputFactor *= brownOutFactor;
}

Flags<BeamFlag> flagsOf(const WeaponGroup& group) {
    Flags<BeamFlag> flags =
        group.flags.has(WeaponFlag::notBolt) ? BeamFlag::continuous : BeamFlag::bolt;
    flags.set(BeamFlag::dissipating, group.flags.has(WeaponFlag::dissipating));
    flags.set(BeamFlag::shieldWeapon, group.flags.has(WeaponFlag::shieldWeapon));
    flags.set(BeamFlag::radiation, group.flags.has(WeaponFlag::radiation));
    flags.set(BeamFlag::bleedThrough, group.flags.has(WeaponFlag::bleedThrough));
    return flags;
}

Flags<RayFlag> rayFlagsOf(const PhaserBeam& beam) {
    Flags<RayFlag> flags;
    flags.set(RayFlag::oneSpark, beam.flags.has(BeamFlag::continuous));
    flags.set(RayFlag::shieldWeapon, beam.flags.has(BeamFlag::shieldWeapon));
    flags.set(RayFlag::radiation, beam.flags.has(BeamFlag::radiation));
    flags.set(RayFlag::bleedThrough, beam.flags.has(BeamFlag::bleedThrough));
    flags.set(RayFlag::damageDealt, beam.flags.has(BeamFlag::damageDealt));
    return flags;
}

bool isOver(const PhaserBeam& beam) {
    if (beam.age >= beam.lifetime) return true;
    if (beam.flags.has(BeamFlag::bolt)) return beam.flags.has(BeamFlag::hasHit);
    if (!beam.owner) return true;
    // The mount has turned away with its ship.
    const DVector axis = mountWorldPose(beam.owner.get(), beam.mount).axis;
    return vec3Dot(axis, DVector(beam.direction)) <= beam.mount->arcCos;
}

// Once the front is past the aim point, the beam swings about that point as its ship moves.
void advanceContinuous(PhaserBeam& beam, float seconds) {
    objectToWorld(beam.start, beam.owner->object, beam.muzzleLocal);
    if (beam.flags.hasAny({BeamFlag::atRest, BeamFlag::pastAimPoint})) {
        const float beyond = vectorDistance(beam.front, beam.aimPoint) + beam.length * seconds;
        if (beyond >= beyondAimPoint) beam.flags.set(BeamFlag::atRest);
        beam.front =
            beam.aimPoint + vectorNormalized(beam.aimPoint - beam.start) *
                                (beam.flags.has(BeamFlag::atRest) ? beyondAimPoint : beyond);
    } else {
        beam.front += beam.beamVector * seconds;
        const double beyond = vectorDot(beam.front - beam.aimPoint, beam.direction);
        if (beyond >= 0) beam.flags.set(BeamFlag::pastAimPoint);
        if (beyond >= beyondAimPoint) {
            beam.front = beam.aimPoint + beam.direction * beyondAimPoint;
            beam.flags.set(BeamFlag::atRest);
        }
    }
    beam.direction = beam.front - beam.start;
    beam.visibleLength = vectorNormalize(beam.direction);
}

void advance(PhaserBeam& beam, int step) {
    // The scene takes up a new light one frame later, so this one has shone for a frame by now.
    if (beam.ticks >= 2) beam.muzzleLight.free();
    if (beam.flags.has(BeamFlag::dissipating))
        beam.damage = static_cast<float>(beam.lifetime - beam.age + 1) * beam.initialDamage /
                      static_cast<float>(beam.lifetime);
    beam.rear = beam.front;
    const float seconds = static_cast<float>(step) / 1000;
    if (beam.flags.has(BeamFlag::continuous)) {
        advanceContinuous(beam, seconds);
    } else {
        beam.start += beam.beamVector * seconds;
        beam.front += beam.beamVector * seconds;
    }
    beam.frontLight.moveTo(beam.front);
}

}  // namespace

void phaserInit() {
    phaserFreeAll();
    shipAddDeleteCallback(phaserShipDeleted);
    const std::optional<Bytes> text = fileLoadWhole(GamePath(std::string(typesFile)));
    if (!text) {
        debugPrint("***   Warning   ***  Unable to open phasrtex.dat.\n");
        logMissing("beam types", typesFile);
        return;
    }
    for (const PhaserTypeLine& line : phaserParseTypes(textOf(*text)))
        phasers->types.emplace_front(line);
}

void phaserFreeAll() {
    phaserForEach([](PhaserBeam& beam) { phaserFree(&beam); });
    for (Ship& ship : ships())
        for (WeaponGroup& group : ship.weaponGroups) group.phaserType = nullptr;
    phasers->types.clear();
    shipRemoveDeleteCallback(phaserShipDeleted);
}

const PhaserType* phaserFindType(std::string_view name) {
    if (phasers->types.empty()) {
        logMissing("picture", typesFile);
        return nullptr;
    }
    for (const PhaserType& type : phasers->types)
        if (textEqualNoCase(type.name, name)) return &type;
    if (!name.empty())
        debugPrint("Phaser object %s not found, returning default.", std::string(name).c_str());
    return &phasers->types.front();
}

std::unique_ptr<PhaserBeam> phaserCreate(WeaponMount* mount) {
    const WeaponGroup& group = *mount->group;
    Ship* owner = group.ship;
    if (group.flags.has(WeaponFlag::brownOut)) brownOut(*owner);
    if (group.flags.has(WeaponFlag::breakdownStress)) breakdownAddProbability(owner, stressPerShot);

    auto beam = std::make_unique<PhaserBeam>();
    beam->type = group.phaserType;
    beam->owner = owner;
    beam->target = shipTargetShip(owner);
    beam->mount = mount;
    beam->remote = netIsRemoteObject(owner);
    beam->location = locationMasked(owner->location);
    beam->flags = flagsOf(group);

    beam->rear = beam->start = weaponPointToWorld(mount);
    worldToObject(beam->muzzleLocal, owner->object, beam->start);
    beam->aimPoint = mount->flags.has(MountFlag::noAimPoint)
                         ? beam->start + mount->fireDirection * group.range
                         : mount->aimPoint;
    beam->direction = vectorNormalized(mount->fireDirection);
    beam->length = static_cast<float>(mount->shotSpeed);
    beam->beamVector = beam->direction * beam->length;
    beam->visibleLength = beam->flags.has(BeamFlag::continuous) ? firstBeamLength : boltLength;
    beam->front = beam->start + beam->direction * beam->visibleLength;

    beam->frontLight.create(lightIntensity, beam->front, group.color, lightRange, beam->location);
    beam->muzzleLight.create(lightIntensity, beam->start, {1, 0, 0}, lightRange, beam->location);
    beam->lifetime = mountShotLifetime(mount);
    beam->damage = beam->initialDamage = resourceGetParentOutput(mount->system);
    weaponMountPlayFireSound(mount);
    return beam;
}

PhaserBeam* phaserLink(std::unique_ptr<PhaserBeam> beam) {
    return phasers->beams.addFirst(std::move(beam));
}

void phaserFree(PhaserBeam* beam) {
    beam->frontLight.free();
    beam->muzzleLight.free();
    phasers->beams.remove(beam);
}

void phaserShipDeleted(Ship* ship) {
    phaserForEach([ship](PhaserBeam& beam) {
        if (beam.passedShip == ship) beam.passedShip.reset();
        if (beam.mount == nullptr || (beam.owner && beam.owner != ship)) return;
        beam.owner.reset();
        beam.mount = nullptr;
        if (beam.flags.has(BeamFlag::continuous)) phaserFree(&beam);
    });
}

PhaserBeam* phaserNext(const PhaserBeam* beam) { return phasers->beams.next(beam); }

void phaserForEach(const std::function<void(PhaserBeam&)>& visit) { phasers->beams.forEach(visit); }

void phaserUpdateAll() {
    const int step = mainGetFrameTimeMs();
    phasers->beams.forEach([step](PhaserBeam& beam) {
        if (isOver(beam)) return phaserFree(&beam);
        // In its first frame it only shows where it was fired.
        if (beam.age < 1)
            beam.lifetime += step;
        else
            advance(beam, step);
        beam.age += step;
        ++beam.ticks;
    });
}

void phaserDrawAll() {
    phasers->beams.forEach([](const PhaserBeam& beam) {
        if (spaceIsCurrentLocation(beam.location)) phaserDraw(beam);
    });
}

RayResult phaserHitShip(Ship* ship, PhaserBeam* beam, const Vector& origin, float range,
                        Object3D* object) {
    const WeaponRay ray{.shooter = beam->owner.get(),
                        .origin = origin,
                        .direction = beam->direction,
                        .range = range,
                        .damage = beam->damage,
                        .flags = rayFlagsOf(*beam),
                        .remote = beam->remote};
    const Ref<PhaserBeam> stillThere = beam;
    const HullForRays hull(ship);
    const RayResult result = weaponBeamHitShip(ship, object, ray);
    if (!stillThere) return result;
    if (result.hit()) {
        beam->front = ray.origin + ray.direction * result.distance;
        beam->visibleLength = result.distance;
        beam->flags.set({BeamFlag::hasHit, BeamFlag::damageDealt});
        beam->frontLight.moveTo(beam->front);
    } else if (result.outcome == RayOutcome::passed) {
        beam->passedShip = ship;
    }
    return result;
}
