#include "game/ai/motion/impacts.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/debug.h"
#include "game/core/forcefeedback.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/ship.h"
#include "game/world/objects.h"
#include "math/rotation.h"

#include <algorithm>
#include <numbers>

namespace {

using Impulses = std::array<Impulse, 2>;

constexpr double wallMassFactor = 1e6, immenseMass = 1e30;

// Two bodies as seen from their centre of mass, where they move in opposite directions. Each
// one's share of the relative speed is the other's share of the mass.
struct Encounter {
    DVector normal;     // from the first to the second
    DVector direction;  // of the first
    double speed = 0;
    std::array<double, 2> shares{};
};

// In the world. Half of the energy is lost; a glancing blow turns some more into spin.
Impulses bounce(const ImpactBody& first, const ImpactBody& second, const Encounter& meeting) {
    const DVector& normal = meeting.normal;
    const double cosine = vec3Dot(normal, meeting.direction);
    const double spinShare = SafeAcos(cosine) / std::numbers::pi / 8;
    const DVector reflected = meeting.direction - normal * (2 * cosine);
    const DVector change =
        (reflected * std::sqrt(0.5 - spinShare) - meeting.direction) * meeting.speed;

    const double energy = 0.5 * first.mass * meeting.shares[0] * meeting.speed * meeting.speed;
    const DVector axis = vec3Cross(normal, vec3dPerpendicularToward(normal, meeting.direction));
    const auto spin = [&](const ImpactBody& body) {
        const double inertia = 0.4 * body.mass * body.radius * body.radius;
        return inertia > 0 ? axis * (-0.25 * std::sqrt(2 * spinShare * energy / inertia))
                           : DVector{};
    };
    return {
        {{change * meeting.shares[0], spin(first)}, {change * -meeting.shares[1], spin(second)}}};
}

// In the world. Bodies that only touch are parted by a tenth of their radii in a second.
Impulses separate(double radii, const Encounter& meeting) {
    const DVector away = meeting.speed > 0 ? meeting.direction : -meeting.normal;
    const DVector change = away * std::max(0.1 * radii - meeting.speed, 0.0);
    return {{{change * meeting.shares[0], {}}, {change * -meeting.shares[1], {}}}};
}

ImpactBody bodyOf(const Ship* ship) {
    if (ship->Mass <= 0) debugPrint("Ship %s has zero mass!", ship->name.c_str());
    if (ship->radius <= 0) debugPrint("Ship %s has zero radius!", ship->name.c_str());
    return {shipPosition(ship), shipWorldVelocity(ship), shipOrientation(ship), ship->radius,
            shipMass(ship)};
}

// A ship that is immovable or far heavier than the other is a wall.
Impulses impulsesBetween(const std::array<Ship*, 2>& pair) {
    constexpr double farHeavier = 20;
    std::array<ImpactBody, 2> bodies{bodyOf(pair[0]), bodyOf(pair[1])};
    for (size_t i = 0; i < 2; ++i) {
        const double otherMass = bodies[1 - i].mass;
        const bool immovable = shipHasMode(pair[i], AgentMode::immovable);
        if (!immovable && bodies[i].mass <= farHeavier * otherMass) continue;
        bodies[i].mass = std::max(bodies[i].mass, wallMassFactor * otherMass);
        Impulses impulses = shipCollisionImpulses(bodies[0], bodies[1]);
        impulses[i].velocityChange = {};
        return impulses;
    }
    return shipCollisionImpulses(bodies[0], bodies[1]);
}

double breakdownSeconds(double magnitude) { return 0.002 * magnitude + 3; }

double kick(Ship* ship, const Impulse& impulse) {
    const double magnitude = vec3dLength(impulse.velocityChange);
    AgentMotion& agent = shipAgentMotion(ship);
    agent.velocityKick += impulse.velocityChange;
    agent.spinKick += impulse.spin;
    agent.breakdownCountdown = breakdownSeconds(magnitude);
    return magnitude;
}

}  // namespace

std::array<Impulse, 2> shipCollisionImpulses(const ImpactBody& first, const ImpactBody& second) {
    const double mass = first.mass + second.mass;
    Encounter meeting{second.position - first.position,
                      first.velocity - second.velocity,
                      0,
                      {second.mass / mass, first.mass / mass}};
    meeting.speed = dvectorNormalize(meeting.direction);

    Impulses impulses;
    if (dvectorNormalize(meeting.normal) == 0) {
        if (meeting.speed == 0) impulses = {{{{0, 0, 10}, {}}, {{0, 0, -10}, {}}}};
    } else if (vec3Dot(meeting.normal, meeting.direction) > 0) {
        impulses = bounce(first, second, meeting);
    } else {
        impulses = separate(first.radius + second.radius, meeting);
    }
    const auto inFrameOf = [](const ImpactBody& body, const Impulse& impulse) {
        return Impulse{mat3dTransMulVec(body.orientation, impulse.velocityChange),
                       mat3dTransMulVec(body.orientation, impulse.spin)};
    };
    return {inFrameOf(first, impulses[0]), inFrameOf(second, impulses[1])};
}

std::array<double, 2> shipCollideWithShip(Ship* first, Ship* second, bool recordForNetwork) {
    const Impulses impulses = impulsesBetween({first, second});
    const std::array<double, 2> magnitudes{vec3dLength(impulses[0].velocityChange),
                                           vec3dLength(impulses[1].velocityChange)};
    if (FFIsActive() && (first == shipGetPlayer() || second == shipGetPlayer())) {
        const double felt = magnitudes[first == shipGetPlayer() ? 0 : 1];
        FFPlayCollisionTimed(int(std::min(10000.0, 10 * felt)), breakdownSeconds(felt));
    }
    if (netGameActive() && peers().netPairEventQuery(first, second)) return magnitudes;
    if (recordForNetwork)
        peers().netSetPendingContactPush(second, first, impulses[1].velocityChange,
                                         impulses[1].spin);
    kick(first, impulses[0]);
    kick(second, impulses[1]);
    return magnitudes;
}

void shipApplyContactPush(Ship* ship, const Impulse& impulse) { kick(ship, impulse); }

double shipCollideWithObstacle(Ship* ship, const DVector& position, const DVector& velocity,
                               double radius) {
    // Its orientation would only matter for its own impulse.
    const ImpactBody obstacle{
        position, velocity, {}, radius, std::max(wallMassFactor * ship->Mass, immenseMass)};
    return kick(ship, shipCollisionImpulses(bodyOf(ship), obstacle)[0]);
}

double shipCollisionWithObject(Ship* ship, const WorldObject* object) {
    debugPrint("COLLISION for %s\n", ship->name.c_str());
    const Object3D* model = object->object;
    const ImpactBody body{DVector(model->position),
                          DVector(model->orientation * model->localVelocity),
                          {},
                          model->radius,
                          immenseMass};
    return kick(ship, shipCollisionImpulses(bodyOf(ship), body)[0]);
}

void shipApplyImpactImpulse(Ship* ship, const Object3D* hit, const Vector& point, double amount) {
    constexpr double strongest = 2000;
    // Within the ship's frame, since far out the world's floats are too coarse for a direction.
    Vector onShip = point;
    if (hit && hit != ship->object) objectPointToAncestor(onShip, ship->object, point, hit);
    const DVector away = vec3Normalized(shipOrientation(ship) * -DVector(onShip));
    const double speed = ship->Mass > 0 ? std::min(amount / ship->Mass, strongest) : strongest;
    shipAgentMotion(ship).extraVelocity += away * speed;
}

bool shipPrecedes(const Ship* first, const Ship* second) {
    if (!first || !second || first == second) return false;
    if (first->tractoredShip == second) return true;
    if (second->tractoredShip == first) return false;
    for (const Ship& ship : ships())
        if (&ship == first || &ship == second) return &ship == first;
    return false;
}
