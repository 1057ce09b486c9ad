#include "game/ai/power/shieldpower.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/terrain.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

using Facings = std::array<Resource * ShipSlots::*, 6>;
constexpr Facings foreFirst{&Ship::ShieldFore,      &Ship::ShieldAft, &Ship::ShieldPort,
                            &Ship::ShieldStarboard, &Ship::ShieldTop, &Ship::ShieldBottom};
constexpr Facings aftFirst{&Ship::ShieldAft,       &Ship::ShieldFore, &Ship::ShieldPort,
                           &Ship::ShieldStarboard, &Ship::ShieldTop,  &Ship::ShieldBottom};
// +x, -x, +y, -y, +z, -z
constexpr Facings byAxis{&Ship::ShieldStarboard, &Ship::ShieldPort, &Ship::ShieldTop,
                         &Ship::ShieldBottom,    &Ship::ShieldFore, &Ship::ShieldAft};

constexpr double watchedDistance = 5000, warningSeconds = 0.35;
constexpr double idleFactor = 1.02;

bool shieldsAreUseless(const Ship* ship) {
    return shipIsInside(ship, BodyType::nebula) || shipIsInside(ship, BodySubtype::ring);
}

// How much is about to hit each facing: the more, the sooner it arrives.
class IncomingFire {
public:
    explicit IncomingFire(const Ship* ship)
        : ship_(ship), position_(shipPosition(ship)), place_(locationMasked(ship->location)) {
        for (auto* beam = phaserNext(nullptr); beam; beam = phaserNext(beam)) addBeam(*beam);
        for (auto* shot = shotNext(nullptr); shot; shot = shotNext(shot)) addShot(*shot);
    }

    std::array<double, 6> threats{};  // in the order of byAxis

private:
    bool isNear(const Vector& point) const {
        const DVector way = DVector(point) - position_;
        return std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) <=
               ship_->radius + watchedDistance;
    }

    void addBeam(const PhaserBeam& beam) {
        if (!isNear(beam.front) || beam.owner == ship_ || beam.location != place_) return;
        if (beam.flags.has(BeamFlag::atRest)) return;
        const auto isAheadOf = [&](const Vector& point) {
            return vec3Dot(position_ - DVector(point), DVector(beam.direction));
        };
        if (isAheadOf(beam.start) > 0 && isAheadOf(beam.front) >= 0)
            add(beam.front, beam.beamVector, beam.damage, beam.lifetime - beam.age);
    }

    void addShot(const Shot& shot) {
        if (!isNear(shot.position) || shot.owner == ship_ || shot.location != place_) return;
        const DVector toShip = vec3Normalized(position_ - DVector(shot.position));
        if (vec3Dot(DVector(shot.direction), toShip) >= 0.5)
            add(shot.position, shot.velocity, shot.damage, double(shot.lifetime) - shot.age);
    }

    void add(const Vector& point, const Vector& velocity, double damage, double lifeMs) {
        DVector way = DVector(point) - position_;
        const double distance = dvectorNormalize(way);
        const double closing = -vec3Dot(DVector(velocity), way);
        if (closing <= 0) return;
        const double seconds = (distance - ship_->radius) / closing;
        if (seconds >= warningSeconds || seconds * 1000 > lifeMs) return;
        const DVector from = mat3dTransMulVec(shipOrientation(ship_), way);
        for (int axis = 0; axis < 3; ++axis)
            threats[size_t(2 * axis + (from[axis] > 0 ? 0 : 1))] +=
                (warningSeconds - seconds) * damage * std::abs(from[axis]);
    }

    const Ship* ship_;
    DVector position_;
    Location place_;
};

}  // namespace

void shipGrantShieldMinimums(Ship* ship, PowerBudget& budget) {
    if (shieldsAreUseless(ship)) return;
    for (const auto facing : foreFirst) powerGrantMinimum(ship->*facing, budget);
}

void shipGrantMissingShieldMinimums(Ship* ship, PowerBudget& budget) {
    if (shieldsAreUseless(ship)) return;
    for (const auto slot : aftFirst)
        if (Resource* facing = ship->*slot; facing && facing->powerLowPriority > budget.counter)
            powerGrantMinimum(facing, budget);
}

void shipAllocateShieldFacings(Ship* ship, PowerBudget& budget) {
    if (shieldsAreUseless(ship) || budget.left <= 0) return;
    if (shipIsInside(ship, BodySubtype::corona)) {
        for (const auto facing : foreFirst) resourceGrantExtraIfFunctional(ship->*facing, budget);
        return;
    }
    const auto threats = IncomingFire(ship).threats;
    const auto grant = [&](size_t index) {
        Resource* facing = ship->*byAxis[index];
        powerGrantExtra(facing, budget,
                        threats[index] > 0 ? resourceGetPowerHigh(facing)
                                           : idleFactor * resourceLeastPower(facing));
    };
    const auto worst = size_t(std::ranges::max_element(threats) - threats.begin());
    grant(worst);
    for (size_t index = 0; index < threats.size(); ++index)
        if (index != worst) grant(index);
}
