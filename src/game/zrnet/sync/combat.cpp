#include "game/zrnet/sync/combat.h"

#include "engine3d/object.h"
#include "engine3d/objectplace.h"
#include "game/resource/people.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/blast.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/wire.h"

#include <vector>

namespace {

constexpr double drainsAnyShield = 1e9;
constexpr size_t deepestPath = 32;
constexpr Flags<MountFlag> replayFlags{MountFlag::useFieldState, MountFlag::skipChargeTest,
                                       MountFlag::replayed};

Outgoing areaHitMessage(const Ship* ship, int fileArea, int surfaceArea, const AreaHit& hit) {
    Outgoing out(NetMessage::damageAreaHit);
    out.ship(ship).real(hit.amount).int16(fileArea).int16(surfaceArea).ship(hit.source);
    out.byte(static_cast<int>(hit.kind)).byte(static_cast<int>(hit.hullKind));
    return out;
}

WeaponMount* mountAt(Ship* ship, int group, int index) {
    if (!ship || group >= weaponGroupCount) return nullptr;
    auto& mounts = ship->weaponGroups[static_cast<size_t>(group)].mounts;
    return index < std::ssize(mounts) ? &mounts[static_cast<size_t>(index)] : nullptr;
}

// From the node up to the root: each one's place among its siblings, from 1. Empty when the node
// doesn't hang below the root, or too deep.
std::vector<int> placesUpTo(const Object3D* root, const Object3D* node) {
    std::vector<int> places;
    for (; node != root; node = node->parent) {
        if (!node || !node->parent || places.size() == deepestPath) return {};
        int& place = places.emplace_back(1);
        for (const Object3D* at = node->parent->firstChild; at != node; at = at->nextSibling)
            ++place;
    }
    return places;
}

// Returns the node that the path names.
const Object3D* netWriteObjectPath(Outgoing& out, const Object3D* root, const Object3D* node) {
    const std::vector<int> places = placesUpTo(root, node);
    for (auto place = places.rbegin(); place != places.rend(); ++place) out.int32(*place);
    out.int32(0);
    return places.empty() ? root : node;
}

Object3D* netReadObjectPath(Incoming& in, Object3D* node) {
    for (int place = in.int32(); place > 0; place = in.int32()) {
        if (node) node = node->firstChild;
        while (node && --place > 0) node = node->nextSibling;
    }
    return node;
}

}  // namespace

// --- Hits

void netSendDamageAreaHit(Ship* ship, int fileArea, int surfaceArea, const AreaHit& hit) {
    areaHitMessage(ship, fileArea, surfaceArea, hit).toOwner(ship);
}

void netOnDamageAreaHit(Incoming& in) {
    Ship* const ship = in.ship();
    AreaHit hit;
    hit.amount = in.real();
    const int fileArea = in.int16(), surfaceArea = in.int16();
    hit.source = in.ship();
    hit.kind = static_cast<DamageKind>(in.byte());
    hit.hullKind = static_cast<DamageKind>(in.byte());
    if (!in.sound() || !ship) return;

    if (!shipIsLocal(ship)) hit.amount = 0;
    const bool inFile = shipHasDamageArea(ship, fileArea);
    damageStatsSetSource(hit.source, true);
    shipDamageAreaHit(ship, inFile ? fileArea : surfaceArea, hit, inFile);
    if (!netOwnsShip(ship)) return;
    netSendSystemStatus(ship->hull);
    hit.amount = 0;
    areaHitMessage(ship, fileArea, surfaceArea, hit).toAll();
}

void netSendShieldDamage(Resource* facing, const ShieldHit& hit) {
    Outgoing(NetMessage::shieldDamage)
        .system(facing)
        .real(hit.amount)
        .byte(static_cast<int>(hit.kind))
        .byte(static_cast<int>(hit.hullKind))
        .vector(hit.point)
        .vector(hit.direction)
        .int16(hit.polygon)
        .ship(hit.attacker)
        .flag(hit.bleedsThrough)
        .flag(hit.silent)
        .toOwner(facing->ship);
}

void netOnShieldDamage(Incoming& in) {
    Resource* const facing = in.system();
    ShieldHit hit;
    hit.amount = in.real();
    hit.kind = static_cast<DamageKind>(in.byte());
    hit.hullKind = static_cast<DamageKind>(in.byte());
    hit.point = in.vector();
    hit.direction = in.vector();
    hit.polygon = in.int16();
    hit.attacker = in.ship();
    hit.bleedsThrough = in.flag();
    hit.silent = in.flag();
    if (!in.sound() || !facing) return;

    hit.point += facing->ship->object->position;
    damageStatsSetSource(hit.attacker, true);
    shieldApplyDamage(facing, hit);  // which hangs the model under the ship by itself
}

void netSendShieldStrength(Resource* facing, double drained) {
    Outgoing(NetMessage::shieldStrength).system(facing).wideReal(drained).toOwner(facing->ship);
}

void netSendShieldDown(Resource* facing) {
    if (netOwnsShip(facing->ship))
        Outgoing(NetMessage::shieldStrength).system(facing).wideReal(drainsAnyShield).toAll();
}

void netOnShieldStrength(Incoming& in) {
    Resource* const facing = in.system();
    const double drained = in.wideReal();
    if (in.sound()) shieldSetStrength(facing, drained);
}

void netSendBlastDamage(Ship* ship, const Blast& blast) {
    if (netIsRemoteObject(blast.source)) return;
    Outgoing(NetMessage::blastDamage)
        .ship(ship)
        .vector(blast.centre)
        .real(blast.damage)
        .int16(static_cast<int>(blast.kind))
        .real(blast.radius)
        .real(blast.factor)
        .ship(blast.source)
        .ship(blast.directShip)
        .ship(blast.excluded)
        .byte(static_cast<int>(blast.tag))
        .byte(static_cast<int>(blast.hullKind))
        .toOwner(ship);
}

void netOnBlastDamage(Incoming& in) {
    Ship* const ship = in.ship();
    Blast blast;
    blast.centre = in.vector();
    blast.damage = in.real();
    blast.kind = static_cast<DamageKind>(in.int16());
    blast.radius = in.real();
    blast.factor = in.real();
    blast.source = in.ship();
    blast.directShip = in.ship();
    blast.excluded = in.ship();
    blast.tag = static_cast<DamageKind>(in.byte());
    blast.hullKind = static_cast<DamageKind>(in.byte());
    if (!in.sound() || !ship) return;

    blast.centre += ship->object->position;
    damageStatsSetSource(blast.source, true);
    shipApplyBlastDamage(ship, blast);
}

// --- What is seen of a fight

void netSendWeaponFire(WeaponMount* mount) {
    const Ship* const ship = mount->group->ship;
    if (!netOwnsShip(ship)) return;
    netSendSystemStatus(mount->system);
    if (mount->system) netSendSystemStatus(mount->system->parent);
    Outgoing(NetMessage::weaponFire)
        .ship(ship)
        .byte(static_cast<int>(mount->group - ship->weaponGroups.data()))
        .byte(mount->index)
        .int32(static_cast<int>(mount->flags.word()))
        .vector(mount->fireDirection)
        .vector(mount->aimPoint)
        .real(static_cast<float>(mount->shotSpeed))
        .int32(mount->flightTime)
        .ship(shipTargetShip(ship))
        .toAll();
}

void netOnWeaponFire(Incoming& in) {
    Ship* const ship = in.ship();
    const int group = in.byte(), index = in.byte();
    const auto flags = Flags<MountFlag>::fromWord(static_cast<uint32_t>(in.int32()));
    const Vector direction = in.vector(), aimPoint = in.vector();
    const float speed = in.real();
    const int flightTime = in.int32();
    Ship* const target = in.ship();
    WeaponMount* const mount = mountAt(ship, group, index);
    if (!in.sound() || !mount || !mount->group->fire) return;

    mount->flags = flags | replayFlags;
    mount->fireDirection = direction;
    mount->aimPoint = aimPoint;
    mount->shotSpeed = speed;
    mount->flightTime = flightTime;
    shipSetTargetObject(ship, target);
    mount->group->fire(mount, false);
    if (shipIsValid(ship)) mount->flags.clear(replayFlags);
}

void netSendShieldHit(Ship* ship, int polygon, int sound, float amount) {
    if (netOwnsShip(ship))
        Outgoing(NetMessage::shieldHit).ship(ship).int32(polygon).int32(sound).real(amount).toAll();
}

void netOnShieldHit(Incoming& in) {
    Ship* const ship = in.ship();
    const int polygon = in.int32(), sound = in.int32();
    const float amount = in.real();
    if (in.sound() && ship) shieldShowHitLocal(ship, ship->shield.get(), polygon, sound, amount);
}

void netSendEffect(Ship* ship, const EffectStart& effect) {
    if (!netOwnsShip(ship)) return;
    const AttachedModel model(ship->object, shipGetMainScene(ship));
    Outgoing out(NetMessage::effect);
    Vector offset;
    worldToObject(offset, netWriteObjectPath(out.ship(ship), ship->object, effect.anchor),
                  effect.position);
    out.int32(effect.part).vector(offset).location(effect.location).real(effect.size);
    out.int32(effect.light).int32(static_cast<int>(effect.kind)).int32(effect.sound).toAll();
}

void netOnEffect(Incoming& in) {
    Ship* const ship = in.ship();
    if (!ship) return;
    const AttachedModel model(ship->object, shipGetMainScene(ship));
    EffectStart effect;
    effect.owner = ship->object;
    effect.anchor = netReadObjectPath(in, ship->object);
    effect.part = in.int32();
    const Vector offset = in.vector();
    effect.location = in.location();
    effect.size = in.real();
    effect.light = in.int32() != 0;
    effect.kind = static_cast<ExplosionClass>(in.int32());
    effect.sound = in.int32();
    if (!in.sound() || !effect.anchor) return;

    objectToWorld(effect.position, effect.anchor, offset);
    if (effect.sound == SoundId::shipBlast) effect.graphic = ship->explosionGraphic;
    const Withheld echo(NetMessage::effect);
    effectAttachToObject(effect);
}

// --- Losses

void netSendShipDeath(Ship* ship, bool final) {
    if (netOwnsShip(ship))
        Outgoing(NetMessage::shipDeath).ship(ship).int32(ship->explosionSeed).flag(final).toAll();
}

void netOnShipDeath(Incoming& in) {
    Ship* const ship = in.ship();
    const int seed = in.int32();
    const bool final = in.flag();
    if (!in.sound() || !ship) return;

    ship->explosionSeed = seed;
    if (!final) return shipStartExplosionLocal(ship);
    // The copy's blasts may be a frame behind, and the scripts here have to hear of its death too.
    if (ship->flags.has(ShipState::exploding)) shipDie(ship, 1);
    if (!shipIsValid(ship)) return;
    ship->explosionSeed = seed;
    shipDoFinalExplosion(ship);
}

void netSendResourceDestroyed(Resource* system, bool explode) {
    if (netOwnsShip(system->ship))
        Outgoing(NetMessage::systemDestroyed).system(system).flag(explode).toAll();
}

void netOnSystemDestroyed(Incoming& in) {
    Resource* const system = in.system();
    const bool explode = in.flag();
    if (!in.sound() || !system) return;
    netReportSabotage(system);
    resourceDestroy(system, explode);
}

void netSendResourceRepaired(Resource* system) {
    if (netOwnsShip(system->ship)) Outgoing(NetMessage::systemRepaired).system(system).toAll();
}

void netOnSystemRepaired(Incoming& in) { resourceOnRepaired(in.system()); }

void netOnDamageStats(Incoming& in) {
    const int code = in.int32(), byWeapons = in.int32();
    const int sourceId = in.int32(), targetId = in.int32();
    const double amount = in.wideReal();
    const int kind = in.int32(), condition = in.int32(), count = in.int32();
    const Ship *const source = shipFindById(sourceId), *const target = shipFindById(targetId);
    if (!in.sound() || (sourceId != 0 && !source) || (targetId != 0 && !target)) return;

    const auto isUpTo = [](int value, auto last) { return value >= 0 && value <= int(last); };
    if (!isUpTo(code, DamageReport::casualties)) return;
    if (code == DamageReport::casualties &&
        !(isUpTo(kind, CasualtyKind::other) && isUpTo(condition, PeopleKind::dead) &&
          isUpTo(count, mostPeople)))
        return;
    damageStatsReplay({static_cast<DamageReport::Code>(code), byWeapons != 0, source, target,
                       amount, static_cast<CasualtyKind>(kind), static_cast<PeopleKind>(condition),
                       count});
}
