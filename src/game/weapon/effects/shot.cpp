#include "game/weapon/effects/shot.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/light.h"
#include "engine3d/poly.h"
#include "engine3d/sprite.h"
#include "engine3d/viewspace.h"
#include "game/ai/agent/photon.h"
#include "game/ai/gunnery/bearing.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/picture/icons.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/load/modelmarks.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/effects.h"
#include "game/weapon/effects/filecache.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/fire.h"
#include "game/world/galaxy/locations.h"
#include "math/fastmath.h"
#include "math/rotation.h"
#include "Wbx/color.h"

#include <algorithm>
#include <map>
#include <numbers>

namespace {

constexpr int heavyGroup = 2, submunitionGroup = 3;
constexpr size_t spriteNameLength = 6;
constexpr int spriteRate = 24;
constexpr float spriteScale = 10, growthMs = 250;
constexpr float glowRadius = 105;
constexpr double lightIntensity = 1600;
constexpr float lightRange = 4096;

struct Shots {
    std::map<std::string, std::unique_ptr<SpriteTemplate>, TextLessNoCase> sprites;
    std::map<std::string, ObjectTree, TextLessNoCase> models;
    std::vector<std::unique_ptr<Shot>> pending;  // oldest first
    FlightList<Shot> flying;
};
MissionState<Shots> shots;

bool giveGraphic(Shot& shot, const WeaponGroup& group) {
    if (const auto set = shots->sprites.find(group.weaponObject); set != shots->sprites.end()) {
        shot.sprite = spriteCreateInstance(*set->second, shot.position);
        spriteSetRate(*shot.sprite, spriteRate);
        spriteSetPalette(*shot.sprite, 0);
        return true;
    }
    const auto model = shots->models.find(group.weaponObject);
    if (model == shots->models.end()) return false;
    shot.flags.set(ShotFlag::model);
    shot.model = objectClone(model->second.get());
    shipSetupEmitters(nullptr, shot.model, group.ship);
    shot.model->position = shot.position;
    shot.model->orientation = group.ship->object->orientation;
    return true;
}

void placeGraphic(Shot& shot) {
    shot.light.moveTo(shot.position);
    if (shot.sprite) return spriteSetPosition(*shot.sprite, shot.position);
    matrixTurnAxis2Toward(shot.model->orientation, shot.direction, shot.model->orientation);
    shot.model->position = shot.position;
}

void takeAttributes(Shot& shot, const WeaponGroup& group) {
    shot.flags.set(ShotFlag::dissipating, group.flags.has(WeaponFlag::dissipating));
    shot.flags.set(ShotFlag::submunitions, group.flags.has(WeaponFlag::submunitions));
    shot.flags.set(ShotFlag::bleedThrough, group.flags.has(WeaponFlag::bleedThrough));
    shot.flags.set(ShotFlag::radiation, group.flags.has(WeaponFlag::radiation));
    shot.flags.set(ShotFlag::shieldWeapon, group.flags.has(WeaponFlag::shieldWeapon));
    // Always six, but the draw is part of the game's sequence.
    if (shot.flags.has(ShotFlag::submunitions))
        shot.submunitionCount = static_cast<int>(2 * randFloat(0) + 6);
}

uint8_t paletteIndexOf(const Vector& color) {
    const auto bits = [](float part) {
        return static_cast<int>(std::clamp(part, 0.0f, 1.0f) * 31);
    };
    return colorRgb15ToIndex(bits(color.x) << 10 | bits(color.y) << 5 | bits(color.z));
}

void pulseLight(Shot& shot) {
    const auto full = static_cast<float>(WeaponLightFactor() * lightIntensity);
    if (++shot.lightCycle < 8) return lightAddIntensity(shot.light.light(), full);
    lightSetIntensity(shot.light.light(), full * 0.25f);
    shot.lightCycle = 1;
}

void showBurst(const Shot& shot) {
    effectAttachToObject({.position = shot.position,
                          .location = shot.location,
                          .size = shotBlastSize,
                          .light = true,
                          .kind = ExplosionClass::fire1,
                          .sound = SoundId::burst});
}

bool isAtBurstRange(const Shot& shot) {
    if (!shot.flags.has(ShotFlag::submunitions) || !shipIsValid(shot.owner.get())) return false;
    const Ship* target = shot.target.get();
    if (!shot.guidance || !shipIsValid(target)) return false;
    const double range = 1.25 * shot.owner->weaponGroups[heavyGroup].range;
    return vectorLengthSquared(target->object->position - shot.position) <= range * range;
}

// They leave at right angles to the shot's way, and find the target by their own guidance if they
// have any.
void scatterSubmunitions(const Shot& shot) {
    WeaponGroup& group = shot.owner->weaponGroups[submunitionGroup];
    if (group.mounts.empty() || !group.mounts.front().system) return;
    WeaponMount* mount = &group.mounts.front();
    mount->flightTime = group.flightTime;
    weaponPlayFireSoundAt(mount, shot.position);
    const Vector heading = vectorNormalized(shot.velocity);
    mount->fireDirection = heading;  // without guidance, they have their speed from it
    for (int i = 0; i < shot.submunitionCount && shipIsValid(shot.owner.get()); ++i) {
        Shot* piece = shotCreate(mount);
        if (!piece) return;
        piece->position = piece->segmentStart = shot.position;
        vectorAnyPerpendicular(heading, piece->direction);
        vectorRotateAxis(piece->direction, heading, randFloat(2 * std::numbers::pi_v<float>));
        piece->segmentDirection = piece->direction;
        piece->segmentLength = static_cast<float>(mainGetFrameTimeMs() / 1000);
        placeGraphic(*piece);
    }
}

void releaseParts(Shot& shot) {
    shot.light.free();
    pointmgrDetachObject(shot.model);
    objectFree(std::exchange(shot.model, nullptr));
    shot.sprite.reset();
    if (shot.guidance) DeletePhotonAI(&shot);
}

}  // namespace

Shot::Shot() = default;
Shot::~Shot() { releaseParts(*this); }

void shotInit() {
    shipRemoveDeleteCallback(shotShipDeleted);
    shipAddDeleteCallback(shotShipDeleted);
}

void shotFreeAll() {
    shotForEach([](Shot& shot) { shotFree(&shot); });
    shots->pending.clear();
    shots->sprites.clear();
    shots->models.clear();
    shipRemoveDeleteCallback(shotShipDeleted);
    fileCacheFreeAll();
}

int shotGraphicRegister(std::string_view name) {
    if (shots->sprites.contains(name)) return 1;
    if (shots->models.contains(name)) return 2;
    const std::string text(name);
    int width = 0, height = 0;
    if (auto set =
            loadNumberedSprite(text + "%02d.col", spriteSolid | spriteLoop, width, height, 0.25f)) {
        // A longer name is cut, so that no weapon finds its sprites again.
        if (text.size() > spriteNameLength)
            logDataFault(text + "01.col", 0, {}, "a shot's name has at most 6 characters");
        shots->sprites.try_emplace(text.substr(0, spriteNameLength), std::move(set));
        return 1;
    }
    if (ObjectTree model{objectLoad("objects\\" + text + ".lwo", 0, 0, 0)}) {
        shots->models.try_emplace(text, std::move(model));
        return 2;
    }
    logMissing("picture", text + "01.col");
    return 0;
}

Shot* shotCreate(WeaponMount* mount) {
    const WeaponGroup& group = *mount->group;
    Ship* owner = group.ship;
    auto shot = std::make_unique<Shot>();
    shot->owner = owner;
    shot->mount = mount;
    shot->remote = netIsRemoteObject(owner);
    shot->damage = shot->initialDamage = resourceGetParentOutput(mount->system);
    shot->position = shot->segmentStart = weaponPointToWorld(mount);
    if (!giveGraphic(*shot, group)) {
        debugPrint("*** ERROR *** no shot graphic found for %s.", group.weaponObject.c_str());
        return nullptr;
    }
    shot->speed = group.startSpeed;
    shot->maxSpeed = group.topSpeed;
    shot->acceleration = group.acceleration;
    shot->maxTurnRate = group.turnRate;
    shot->turnAcceleration = group.turnAcceleration;
    shot->target = shipTargetShip(owner);
    if (group.flags.has(WeaponFlag::seeking)) AttachPhotonAI(shot.get(), shot->target.get(), mount);
    takeAttributes(*shot, group);

    shot->location = locationMasked(owner->location);
    shot->colourIndex = paletteIndexOf(group.color);
    // The guidance steers from the last step's heading, so there has to be one from the start.
    shot->direction = shot->segmentDirection = mount->fireDirection;
    shot->velocity =
        shot->direction * shot->speed + owner->object->orientation * owner->object->localVelocity;
    shot->light.create(static_cast<float>(WeaponLightFactor() * lightIntensity), shot->position,
                       group.color, lightRange, shot->location);
    shot->lifetime = static_cast<uint32_t>(std::max(mountShotLifetime(mount), 0));
    if (&group != &owner->weaponGroups[submunitionGroup]) weaponMountPlayFireSound(mount);
    return shots->pending.emplace_back(std::move(shot)).get();
}

void shotFree(Shot* shot) {
    releaseParts(*shot);
    if (std::erase_if(shots->pending, [shot](const auto& each) { return each.get() == shot; }) == 0)
        shots->flying.remove(shot);
}

void shotShipDeleted(Ship* ship) {
    const auto forget = [ship](Shot& shot) {
        if (shot.passedShieldOf == ship) shot.passedShieldOf.reset();
        if (shot.owner && shot.owner != ship) return;
        shot.owner.reset();
        shot.mount = nullptr;
    };
    shots->flying.forEach(forget);
    for (const auto& shot : shots->pending) forget(*shot);
}

Shot* shotNext(const Shot* shot) { return shots->flying.next(shot); }

void shotForEach(const std::function<void(Shot&)>& visit) { shots->flying.forEach(visit); }

void shotUpdateAll() {
    shots->flying.forEach([](Shot& shot) {
        UpdatePhotonAI(&shot);
        if (shot.sprite) spriteAnimate(*shot.sprite);
        pulseLight(shot);
        if (shotUpdate(&shot)) placeGraphic(shot);
    });
    for (auto& pending = shots->pending; !pending.empty(); pending.pop_back())
        shots->flying.addFirst(std::move(pending.back()));
}

bool shotUpdate(Shot* shot) {
    shot->age += static_cast<uint32_t>(mainGetFrameTimeMs());
    const bool bursts = isAtBurstRange(*shot);
    if (!bursts && shot->age < shot->lifetime) {
        if (shot->flags.has(ShotFlag::dissipating))
            shot->damage = static_cast<float>(std::trunc((shot->lifetime - shot->age + 1.0) *
                                                         shot->initialDamage / shot->lifetime));
        return true;
    }
    showBurst(*shot);
    if (bursts) scatterSubmunitions(*shot);
    shotFree(shot);
    return false;
}

void shotDrawAll() {
    if (!cameraGetCurrent()) return;
    Vector eye;
    polyGetViewPosition(eye);
    shots->flying.forEach([&eye](Shot& shot) {
        if (!spaceIsCurrentLocation(shot.location)) return;
        // From within its glow, one that leaves its tube would light up the whole view for a frame.
        if (vectorDistance(shot.position, eye) < glowRadius) return;
        if (shot.model)
            polyDrawObject(shot.model, 0);
        else
            spriteDrawScaled(*shot.sprite, 0,
                             std::min(static_cast<float>(shot.age) / growthMs, 1.0f) * spriteScale);
    });
}
