#include "game/ai/process/escape.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/pursuit.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/terrain.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <numbers>

namespace {

std::vector<DVector> enemyPositions(const RShipAI& agent) {
    std::vector<DVector> positions;
    for (const Ship& other : ships()) {
        if (&other == agent.ship || &other == shipGetCameraShip()) continue;
        if (other.flags.has(ShipState::hidden)) continue;
        if (other.flags2.has(ShipState2::inStatisticalBattle)) continue;
        if (agent.IsEnemy(&other) && shipsInSamePlace(agent.ship, &other))
            positions.push_back(shipPosition(&other));
    }
    return positions;
}

Course escapeCourse(const ShipStep& step, const Pilot& pilot, Ship* other, const DVector& away) {
    if (const auto dodge = shipDodgeUnlessHeavier(step.ship, other, away)) return *dodge;
    const DVector heading = pilot.reach(away);
    return {pilot.position + heading * (shipExpectedSpeed(step.ship, other) * step.dt), heading};
}

}  // namespace

bool shipMayEvade(const Ship* ship, const Ship* other) {
    constexpr double arcMargin = std::numbers::pi / 6;
    if (shipIsInside(ship, BodySubtype::corona) &&
        std::ranges::any_of(shipShieldFacings(ship), resourceBelowLimit))
        return false;
    if (shipIsInside(ship, BodyType::nebula)) return false;
    if (!shipIsValid(other) || shipMaxLauncherRange(other) < shipGapDistance(ship, other))
        return true;
    return !shipFiringArcTest(ship, other, arcMargin);
}

void shipAICloakIfSafe(RShipAI& agent, const Ship* other) {
    if (!agent.mode.has(AgentMode::cloakRequested) && shipMayEvade(agent.ship, other))
        shipAIRequestCloak(&agent);
}

Course beelineSolution(const Pilot& pilot, const DVector& threat, double inner, double outer) {
    const DVector line = threat - pilot.position, away = -unitOr(line, {0, 0, 1});
    const double distance = vec3dLength(line);
    const double share = distance <= inner   ? 1
                         : distance >= outer ? 0
                                             : (outer - distance) / (outer - inner);
    return {pilot.position + away * (share * pilot.topSpeed * pilot.dt), away};
}

FlyAwayTurn::FlyAwayTurn(const Pilot& pilot, const DVector& threat, double radius)
    : radial(unitOr(pilot.position - threat, pilot.forward)),
      tangent(vec3dPerpendicularToward(radial, vec3Normalized(pilot.velocity))),
      centre(pilot.position - radial * radius) {}

Course circularFlyAwaySolution(const Pilot& pilot, const FlyAwayTurn& turn, double radius,
                               double angle) {
    const double step = pilot.topSpeed * pilot.dt;
    const double ahead = vec3Dot(pilot.position - turn.centre, turn.tangent);
    const DVector exit = turn.tangent * std::cos(angle) - turn.radial * std::sin(angle);
    if (ahead >= radius * std::sin(angle)) return {pilot.position + exit * step, exit};
    if (ahead <= 0) return {pilot.position + turn.tangent * step, turn.tangent};

    // The circle is moved so that it passes through the ship.
    const double out = std::sqrt(radius * radius - ahead * ahead);
    const Circle circle(pilot.position - turn.tangent * ahead - turn.radial * out,
                        vec3Cross(turn.radial, turn.tangent), radius);
    const double reached = std::atan2(ahead, out) * radius + step, end = angle * radius;
    if (reached < end) return circle.along(turn.radial, reached);
    return {circle.along(turn.radial, end).point + exit * (reached - end), exit};
}

Course fleeSolution(const Pilot& pilot, std::span<const DVector> enemies) {
    constexpr double nearEnough = 30000, farEnough = 50000;
    DVector sum;
    double nearest = never;
    for (const DVector& enemy : enemies) {
        DVector away = pilot.position - enemy;
        const double distance = dvectorNormalize(away);
        if (distance == 0) continue;
        sum += away * (1 / distance);
        nearest = std::min(nearest, distance);
    }
    const DVector heading = pilot.reach(sum);
    const double speed = InterpolateClamped(nearEnough, pilot.topSpeed, farEnough, 0, nearest);
    return {pilot.position + heading * (speed * pilot.dt), heading};
}

ProcessPtr REvasiveEscape(ShipCell other, NumberCell shortestTime, NumberCell longestTime,
                          NumberCell distance, VectorCell point, VectorCell heading) {
    const CourseCells out{point, heading};
    return shipProcess(
        "REvasiveEscape", {other, shortestTime, longestTime, distance}, {point, heading},
        [=](const ShipStep& step) {
            if (!other.get()) return out.hold(step.ship);
            const Pilot pilot(step);
            const DVector line = pilot.position - perceive(step.agent, other.get()).position;
            out.set(escapeCourse(step, pilot, other.get(), unitOr(line, pilot.forward)));
            shipAICloakIfSafe(step.agent, other.get());
            return succeedWhen(vec3dLength(line) > distance.get());
        });
}

ProcessPtr RFleeEnemies(VectorCell point, VectorCell heading) {
    return solverProcess("RFleeEnemies", {}, {point, heading},
                         [](const ShipStep& step, const Pilot& pilot) {
                             return fleeSolution(pilot, enemyPositions(step.agent));
                         });
}

ProcessPtr RFlyBeelineFrom(ShipCell other, NumberCell inner, NumberCell outer, VectorCell point,
                           VectorCell heading) {
    return solverProcessBy("RFlyBeelineFrom", other, {other, inner, outer}, {point, heading},
                           [=](const ShipStep&, const Pilot& pilot, const Sighting& seen) {
                               return beelineSolution(pilot, seen.position, inner.get(),
                                                      outer.get());
                           });
}

ProcessPtr RCircularFlyAway(ShipCell other, NumberCell radius, NumberCell angle, VectorCell point,
                            VectorCell heading) {
    const CourseCells out{point, heading};
    return shipProcess(
        "RCircularFlyAway", {other, radius, angle}, {point, heading},
        [=, turn = std::optional<FlyAwayTurn>()](const ShipStep& step) mutable {
            const Pilot pilot(step);
            if (step.first) turn.reset();
            if (!turn && !other.get()) return out.hold(step.ship);
            if (!turn)
                turn.emplace(pilot, perceive(step.agent, other.get()).position, radius.get());
            return out.set(circularFlyAwaySolution(pilot, *turn, radius.get(), angle.get()));
        });
}

ProcessPtr CoastThenStop(NumberCell seconds, VectorCell point, VectorCell heading) {
    constexpr double decayTime = 15;
    return solverProcess(
        "CoastThenStop", {seconds}, {point, heading},
        [=, start = 0u, coasting = true](const ShipStep& step, const Pilot& pilot) mutable {
            const auto now = unsigned(clockGetGameTimeMs());
            if (step.first) start = now;
            coasting = step.first || (coasting && int(now - start) / 1000.0 <= seconds.get());
            const double kept = coasting ? 1 : std::exp(-step.dt / decayTime);
            return Course{pilot.position + pilot.velocity * (kept * step.dt), pilot.forward};
        });
}
