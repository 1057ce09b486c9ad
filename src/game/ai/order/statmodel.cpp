#include "game/ai/order/statmodel.h"

#include "game/ai/core/random.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/debug.h"
#include "game/resource/crew.h"
#include "game/ship/flight/commands.h"
#include "game/ship/life/death.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

constexpr double fatalDamage = 0.8, damagePerSecond = 0.003, firepowerOfAMarine = 0.15;
constexpr double leastRadius = 50000, greatestRadius = 200000, roomAboveBodies = 5000;

// --- Ratings

struct RatedSystem {
    std::string_view name;  // empty: that of the weapon group
    double weight;
    size_t weaponGroup = 0;

    Resource* of(const Ship* ship) const {
        return name.empty() ? ship->weaponSystems[weaponGroup] : shipFindResource(ship, name);
    }
};

constexpr RatedSystem ratedSystems[] = {
    {"", 1, 0},
    {"Photons", 1},
    {"", 1, 2},
    {"", 1, 3},
    {"Impulse", 1},
    {"Warp", 1},
    {"Scanners", 0.4},
    {"ECM", 0.4},
    {"Comm", 0.3},
    {"Jamming", 0.3},
    {"Life Support", 0.6},
    {"Shields", 1},
    {"Hull", 1},
    {"Transporter", 0.2},
    {"Tractor Beam", 0.4},
    {"Probe", 0.1},
    {"Cloak", 0.8},
    {"Security", 0.3},
    {"Medical", 0.7},
    {"", 1, 4},
};

double lossOf(double share) { return std::clamp(1 - share, 0.0, 1.0); }

// Top speed, thrust, turn rate and turn acceleration.
using Agility = std::array<double, 4>;

Agility meanAgility(const StatBatSide& entries) {
    Agility mean{};
    for (const auto& entry : entries) {
        const Ship* ship = entry->ship.get();
        const Agility rated{shipGetFullPowerImpulseSpeed(ship), ship->MaxAcceleration.z,
                            (ship->MaxAngularVelocity.x + ship->MaxAngularVelocity.y) / 2,
                            (ship->MaxAngularAcceleration.x + ship->MaxAngularAcceleration.y) / 2};
        for (size_t i = 0; i < mean.size(); ++i) mean[i] += rated[i] / double(entries.size());
    }
    return mean;
}

double mobilityRating(const Ship* ship, const Agility& mean) {
    const Agility own{shipGetFullPowerImpulseSpeed(ship), ship->MaxAcceleration.z,
                      shipMaxTurnRate(ship), shipMaxTurnAcceleration(ship)};
    double rating = 1;
    for (size_t i = 0; i < own.size(); ++i)
        if (mean[i] != 0) rating *= own[i] / mean[i];
    return rating;
}

void findSphere(StatBat& battle) {
    const StatBatSide entries = battle.entries();
    battle.centre = {};
    for (const auto& entry : entries)
        battle.centre += shipPosition(entry->ship.get()) * (1 / double(entries.size()));

    battle.radius = leastRadius;
    if (battle.sides[0].empty() || battle.sides[1].empty()) {
        debugPrint("Trying to compute COM of StatBat but Side%c has no ships!\n",
                   battle.sides[0].empty() ? 'A' : 'B');
        return;
    }
    for (const auto& entry : entries) {
        const double distance = vec3dLength(shipPosition(entry->ship.get()) - battle.centre);
        battle.radius = std::clamp(distance, battle.radius, greatestRadius);
    }
}

// --- Movement

void putAtDistance(Ship* ship, const DVector& from, double distance) {
    const DVector away = shipPosition(ship) - from;
    shipStorePosition(
        ship, from + (away == DVector() ? shipAxisZ(ship) : vec3Normalized(away)) * distance);
}

bool hasLeftSphere(const StatBat& battle, const Ship* ship) {
    return vec3dLength(shipPosition(ship) - battle.centre) > battle.radius;
}

void wander(Ship* ship, double seconds) {
    const Vector& rates = ship->MaxAngularVelocity;
    const double turnLimit = std::min(pi, (rates.x + rates.z) / 2 * seconds);
    const double azimuth = 2 * pi * RandomUniform() - pi;
    const double turn = RandomUniform() * turnLimit;
    const DVector side = shipAxisX(ship) * std::cos(azimuth) + shipAxisY(ship) * std::sin(azimuth);
    const DVector heading = vec3dRotateToward(shipAxisZ(ship), side, turn);

    shipStorePosition(
        ship, shipPosition(ship) + heading * (shipGetFullPowerImpulseSpeed(ship) * seconds));
    DMatrix orientation = shipOrientation(ship);
    mat3dTurnAxis2Toward(orientation, heading);
    mat3dOrthonormalize(orientation);  // thousands of steps pass through floats
    ship->object->orientation = mat3dToFloat(orientation);
}

bool stepClearOf(Ship* ship, const Ship* other) {
    const double least = 1.2 * (double(ship->radius) + other->radius);
    const DVector position = shipPosition(ship), apart = position - shipPosition(other);
    if (!(std::max({std::abs(apart.x), std::abs(apart.y), std::abs(apart.z)}) < least))
        return false;
    shipStorePosition(ship, position + shipAxisZ(ship) * (3 * least));
    return shipPosition(ship) != position;
}

// It only ever moves forward, so it passes each of the others once.
void separate(Ship* ship, std::span<const std::shared_ptr<StatBatEntry>> others) {
    for (bool moved = true; std::exchange(moved, false);)
        for (const auto& other : others) moved |= stepClearOf(ship, other->ship.get());
}

const Ship* statBatFindCelestialOverlap(const Ship* ship) {
    for (const Ship& body : ships()) {
        if (!body.flags2.has(ShipState2::celestialBody) || body.flags.has(ShipState::hidden) ||
            &body == ship || &body == shipGetCameraShip() || !shipsInSamePlace(ship, &body))
            continue;
        if (shipDistance(ship, &body) < double(ship->radius) + body.radius) return &body;
    }
    return nullptr;
}

void moveAll(const StatBat& battle, double seconds) {
    const StatBatSide entries = battle.entries();
    for (size_t i = 0; i < entries.size(); ++i) {
        Ship* ship = entries[i]->ship.get();
        if (!entries[i]->survives() || ship == shipGetPlayer()) continue;
        const double performance = InterpolateClamped(0.25, 1, 0.75, 0, entries[i]->damage);
        wander(ship, performance * seconds * battle.timeDilation);
        if (hasLeftSphere(battle, ship)) putAtDistance(ship, battle.centre, battle.radius);
        separate(ship, std::span(entries).first(i));
        if (const Ship* body = statBatFindCelestialOverlap(ship))
            putAtDistance(ship, shipPosition(body),
                          double(body->radius) + ship->radius + roomAboveBodies);
    }
}

// --- Fighting

void pickTargets(const StatBatSide& side, const StatBatSide& enemies) {
    StatBatSide living;
    std::ranges::copy_if(enemies, std::back_inserter(living), &StatBatEntry::survives);
    for (const auto& entry : side) {
        if (!entry->survives()) continue;
        const auto drawn = size_t(RandomUniform() * double(living.size()));
        entry->target = living.empty() ? nullptr : living[std::min(drawn, living.size() - 1)];
    }
}

double mobilityFactor(double attacker, double target) {
    if (target == 0 && attacker != 0) return 1;
    return InterpolateClamped(-0.25, 0, 2, 1, target == 0 ? 1 : attacker / target);
}

void attack(const StatBat& battle, const StatBatEntry& attacker, double seconds) {
    const auto target = attacker.target.lock();
    if (!target || seconds <= 0) return;
    const double most = battle.maxima.firepower;
    const double firepower = most == 0 ? 1 : std::clamp(attacker.firepower / most, 0.0, 1.0);
    const double dealt = damagePerSecond * lossOf(target->damage) * lossOf(attacker.damage) *
                         firepower * mobilityFactor(attacker.mobility, target->mobility) * seconds;
    target->damage = std::min(target->damage + dealt, 1.0);
}

void exchangeFire(const StatBat& battle, double seconds) {
    const size_t pairs = std::max(battle.sides[0].size(), battle.sides[1].size());
    for (size_t i = 0; i < pairs; ++i) {
        const size_t first = RandomUniform() < 0.5 ? 0 : 1;
        for (const size_t side : {first, 1 - first})
            if (i < battle.sides[side].size()) attack(battle, *battle.sides[side][i], seconds);
    }
}

void checkResults(StatBat& battle) {
    using enum StatBatFlag;
    const bool aLost = std::ranges::none_of(battle.sides[0], &StatBatEntry::survives);
    const bool bLost = std::ranges::none_of(battle.sides[1], &StatBatEntry::survives);
    if (aLost || bLost)
        battle.flags.set({finished, !aLost ? sideBLost : !bLost ? sideALost : bothLost});
}

}  // namespace

double statBatShipDamageFraction(const Ship* ship) {
    double damage = 0, weights = 0;
    const auto add = [&](double weight, double intact) {
        damage += weight * lossOf(intact);
        weights += weight;
    };
    for (const ShipPeople group : {ShipPeople::crew, ShipPeople::marines})
        if (const int all = shipGetPeople(ship, group, PeopleKind::all); all > 0)
            add(1, double(shipGetPeople(ship, group, PeopleKind::healthy)) / all);
    for (const RatedSystem& row : ratedSystems)
        if (const Resource* system = row.of(ship)) add(row.weight, system->efficiency);
    return weights > 0 ? damage / weights : 0;
}

double statBatShipFirepower(const Ship* ship) {
    double sum = firepowerOfAMarine * shipGetPeople(ship, ShipPeople::marines, PeopleKind::healthy);
    for (size_t i = 0; i < weaponGroupCount; ++i) {
        const WeaponGroup& group = ship->weaponGroups[i];
        const bool torpedoes = i >= 1 && i <= 3;
        if (torpedoes ? ship->photons && group.ammunition > 0 : ship->weaponSystems[i] != nullptr)
            sum += double(group.mounts.size()) * group.damage;
    }
    return sum;
}

double statBatShipShieldStrength(const Ship* ship) {
    double charge = 0, count = 0;
    for (const Resource* facing : shipShieldFacings(ship)) {
        if (!facing) continue;
        charge += shieldGetMaxCharge(facing);
        ++count;
    }
    return count > 0 && ship->ArmorRating > 0 ? charge / count / ship->ArmorRating : 0;
}

bool StatBatEntry::survives() const {
    if (!shipIsValid(ship.get()) || ship->flags2.has(ShipState2::hulk)) return false;
    if (damage < fatalDamage) return true;
    shipStartExplosion(ship.get());
    return false;
}

void StatBatEntry::applyDamage() {
    const double added = damage - std::exchange(damageInSystems, damage);
    for (const RatedSystem& row : ratedSystems) {
        if (!shipIsInPlay(ship.get())) return;
        Resource* system = row.of(ship.get());
        if (system && system->damageModifier > 0)
            resourceTakeDamage(system, float(added / system->damageModifier));
    }
}

StatBatSide StatBat::entries() const {
    StatBatSide all = sides[0];
    all.insert(all.end(), sides[1].begin(), sides[1].end());
    return all;
}

bool StatBat::has(const Ship* ship) const {
    const auto isIt = [ship](const auto& entry) { return entry->ship == ship; };
    return std::ranges::any_of(sides[0], isIt) || std::ranges::any_of(sides[1], isIt);
}

void StatBat::rate() {
    findSphere(*this);
    const StatBatSide all = entries();
    const Agility mean = meanAgility(all);
    maxima = {};
    for (const auto& entry : all) {
        const Ship* ship = entry->ship.get();
        entry->mobility = mobilityRating(ship, mean);
        entry->firepower = statBatShipFirepower(ship);
        entry->shieldStrength = statBatShipShieldStrength(ship);
        entry->damage = entry->damageInSystems = statBatShipDamageFraction(ship);
        for (const auto rating : {&StatBatRatings::damage, &StatBatRatings::mobility,
                                  &StatBatRatings::firepower, &StatBatRatings::shieldStrength})
            maxima.*rating = std::max(maxima.*rating, (*entry).*rating);
    }
}

void StatBat::placeNewEntry(const StatBatEntry& entry) const {
    Ship* ship = entry.ship.get();
    if (ship != shipGetPlayer() && hasLeftSphere(*this, ship))
        putAtDistance(ship, centre, RandomUniform() * radius);
}

bool StatBat::statisticalStep(double seconds) {
    elapsed += seconds;
    sinceLastStep += seconds;
    if (sinceLastStep < stepInterval) return false;

    const bool fighting = !flags.has(StatBatFlag::finished);
    moveAll(*this, sinceLastStep);
    if (fighting) {
        pickTargets(sides[0], sides[1]);
        pickTargets(sides[1], sides[0]);
        exchangeFire(*this, sinceLastStep);
    }
    stepInterval = 1 + 0.8 * RandomUniform();
    sinceLastStep = 0;
    if (fighting) checkResults(*this);
    return true;
}
