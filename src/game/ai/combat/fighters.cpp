#include "game/ai/combat/fighters.h"

#include "game/ai/agent/enemies.h"
#include "game/ai/fight/fightplan.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/creworders.h"
#include "game/ai/plan/boardingplans.h"
#include "game/ai/plan/builders.h"
#include "game/ai/plan/escortplans.h"
#include "game/ai/plan/wingmanplans.h"
#include "game/ai/power/management.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/process/stop.h"
#include "game/ai/warp/chaseplans.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/wingmen.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

constexpr double secondsBetweenLaunches = 1.5, runOutSeconds = 1.5, catapultSpeed = 400;
constexpr double retrievalSeconds = 30;

bool isInBay(const Ship* fighter) { return fighter->flags.has(ShipState::hidden); }

// Null unless there is one that this machine may give orders.
Ship* fighterOf(const Ship* carrier, int index) {
    if (!shipIsValid(carrier) || index < 0 || index >= std::ssize(carrier->fighters))
        return nullptr;
    Ship* const fighter = carrier->fighters[size_t(index)].get();
    return shipIsGoneOrHulked(fighter) || netIsRemoteObject(fighter) ? nullptr : fighter;
}

// --- Bays

FighterBay* bayOf(Ship* carrier, int index) {
    auto& bays = carrier->fighterBays;
    return bays.empty() ? nullptr : &bays[size_t(index) % bays.size()];
}

struct Door {
    DVector point, outward;  // in the world
};

// A carrier without marks for it has its doors in a row under the keel.
Door doorOf(Ship* carrier, int index, const Ship* fighter) {
    const FighterBay* bay = bayOf(carrier, index);
    if (!bay || !bay->object || bay->start == bay->direction) {
        const double across = (index - 0.5 * double(carrier->fighters.size() - 1)) * 3;
        const DVector place(across * fighter->radius, -carrier->radius - fighter->radius, 0);
        return {shipPosition(carrier) + shipOrientation(carrier) * place, shipAxisZ(carrier)};
    }
    const auto inWorld = [&](const Vector& point) {
        return DVector(shipModelPointToWorld(carrier->object, bay->object.get(), point));
    };
    const DVector start = inWorld(bay->start);
    return {start, unitOr(inWorld(bay->direction) - start, shipAxisZ(carrier))};
}

// --- Leaving

struct Sortie {
    int index;
    FighterOrder order;
    ShipCell carrier, target;
};

// Writes the door's place and direction, and succeeds when it is the fighter's turn.
ProcessPtr WaitForBay(const Sortie& sortie, CourseCells out) {
    const auto wait = [=](const ShipStep& step) {
        Ship* const carrier = sortie.carrier.get();
        if (!carrier || ShipIsWarping(carrier)) return Status::running;
        if (FighterBay* bay = bayOf(carrier, sortie.index)) {
            const double now = clockGetGameTime();
            if (bay->lastLaunchTime != 0 && now - bay->lastLaunchTime < secondsBetweenLaunches)
                return Status::running;
            bay->lastLaunchTime = now;
        }
        const Door door = doorOf(carrier, sortie.index, step.ship);
        out.set({door.point, door.outward});
        return Status::succeeded;
    };
    return shipProcess("WaitForBay", {sortie.carrier}, {out.point, out.heading}, wait);
}

// The velocity, in the world, is the one that it leaves the bay with.
ProcessPtr LeaveBay(ShipCell home, VectorCell velocity) {
    return shipProcess("LeaveBay", {home}, {velocity}, [=](const ShipStep& step) {
        Ship *const fighter = step.ship, *const carrier = home.get();
        if (!carrier) return Status::failed;
        velocity.set(shipWorldVelocity(carrier) + shipAxisZ(fighter) * catapultSpeed);
        fighter->velocity = fighter->object->localVelocity =
            vec3dToFloats(mat3dTransMulVec(shipOrientation(fighter), velocity.get()));
        shipSetLocationAndSend(fighter, carrier->location);
        shipSetFriendlyFlag(fighter, carrier == shipGetPlayer() || shipIsFriendlyToPlayer(carrier));
        shipSetHiddenState(fighter, false);
        shipAttachToLeader(carrier, fighter);
        step.agent.planner.DiscardMessages();  // the order into formation that comes with that
        step.agent.mode.set(AgentMode::attackOrder);
        shipNetForcePositionUpdate(fighter);
        return Status::succeeded;
    });
}

ProcessPtr RunOut(VectorCell velocity, CourseCells out) {
    return solverProcess("RunOut", {velocity}, out, [=](const ShipStep&, const Pilot& pilot) {
        velocity.set(velocity.get() + pilot.forward * (pilot.thrust * pilot.dt));
        return Course{pilot.position + velocity.get() * pilot.dt, pilot.forward};
    });
}

// Without a target to attack or capture, it looks for one; without one to defend, it guards home.
void carryOut(RShipAI& agent, const Sortie& sortie) {
    Ship* const carrier = sortie.carrier.get();
    Ship* const target = shipIsGoneOrHulked(sortie.target.get()) ? nullptr : sortie.target.get();
    if (sortie.order == fighterFormUp) {
        shipOrderWingmanCeasefire(agent.ship);
    } else if (sortie.order == fighterDefend) {
        giveOrder(&agent, DefendTargetEscortPlan(target ? target : carrier, escortStartAttack,
                                                 escortBreakOff));
    } else if (sortie.order == fighterBreakAndAttack || !target) {
        orderWingmanBreakAndAttack(&agent);
    } else {
        agent.SetTarget(target);
        giveOrder(&agent, sortie.order == fighterAttack ? FightPlan(target)
                                                        : CaptureShipPlan(target, carrier));
    }
}

Plan FighterLaunchPlan(const Sortie& sortie) {
    return leafPlan("FighterLaunchPlan", sortie.carrier, [sortie](const PlanKit& kit) {
        const VectorCell velocity{DVector()};
        const CourseCells course{kit.point, kit.heading};
        kit.flags.set(0);  // the carrier's other fighters are too close to dodge
        const auto order = [sortie](const ShipStep& step) {
            carryOut(step.agent, sortie);
            return Status::running;
        };
        return RSequential(
            WaitForBay(sortie, course),
            RDisabling(RUpdateShipCoordsX(kit.target, kit.point, kit.heading),
                       LeaveBay(kit.target, velocity)),
            RDisabling(RunOut(velocity, course), helmFor(kit, kit.target),
                       PowerManagementWhileFlyingAwayFrom({}), waitSeconds(runOutSeconds)),
            shipProcess("CarryOutLaunchOrder", {sortie.target}, {}, order));
    });
}

// --- Coming home

// The gate itself, or while the hull is in the way a point on a circle around it.
DVector wayToGate(const Pilot& pilot, const Ship* carrier, const DVector& gate) {
    constexpr double openAngle = 0.8;
    const DVector centre = shipPosition(carrier);
    const DVector outward = unitOr(gate - centre, -shipAxisY(carrier));
    const DVector radial = unitOr(pilot.position - centre, outward);
    if (angleBetween(radial, outward) < openAngle) return gate;
    return centre +
           vec3dRotateToward(radial, outward, openAngle) * (2 * carrier->radius + 4 * pilot.radius);
}

// It closes in on top of the carrier's own velocity.
Course dockingCourse(RShipAI& agent, const Pilot& pilot, const Ship* carrier, const DVector& gate) {
    constexpr double dockingSpeed = 250;
    const DVector toward = unitOr(wayToGate(pilot, carrier, gate) - pilot.position, pilot.forward);
    const double room = std::max(vec3dLength(gate - pilot.position) - 2 * carrier->radius, 0.0);
    const double closing = std::min(dockingSpeed + std::sqrt(pilot.braking * room), pilot.topSpeed);
    const DVector velocity = shipWorldVelocity(carrier) + toward * closing;
    const DVector spin = room > 0 ? shipLineOfSightRateTo(agent, carrier) : DVector();
    return {pilot.position + velocity * pilot.dt,
            shipReachableHeadingWithSpin(agent.ship, unitOr(velocity, toward), spin, pilot.dt)};
}

// Succeeds before the door. On the last of the way it dodges nothing, not even the other fighters.
ProcessPtr FlyToBay(ShipCell home, int index, const HelmCells& helm, ShipCell nearestEnemy) {
    const auto fly = [=, out = CourseCells{helm.point, helm.heading}](const ShipStep& step) {
        Ship* const carrier = home.get();
        if (!carrier || !shipsInSamePlace(step.ship, carrier)) return Status::failed;
        nearestEnemy.set(shipFindNearestEnemy(step.ship));
        const Pilot pilot(step);
        const Door door = doorOf(carrier, index, step.ship);
        const DVector gate = door.point + door.outward * (2 * pilot.radius);
        const double left = vec3dLength(gate - pilot.position);
        if (left < 2.5 * pilot.radius) return Status::succeeded;
        helm.flags.set(left < 3 * carrier->radius ? 0 : HelmCells::avoidAll);
        return out.set(dockingCourse(step.agent, pilot, carrier, gate));
    };
    return shipProcess("FlyToBay", {home}, {helm.point, helm.heading, helm.flags, nearestEnemy},
                       fly);
}

ProcessPtr EnterBay() {
    return shipProcess("EnterBay", {}, {}, [](const ShipStep& step) {
        Ship* const fighter = step.ship;
        tractorReleaseHolder(fighter);
        shipPlaceWithOrientation(fighter, shipPosition(fighter), shipOrientation(fighter));
        shipClearTarget(fighter);
        shipSetHiddenState(fighter, true);
        shipDetachFromLeader(fighter, false);
        step.agent.switchOff();
        return Status::running;
    });
}

// Only a wingman's plan follows the carrier into another system.
ProcessPtr FollowCarrier() {
    return shipProcess("FollowCarrier", {}, {}, [](const ShipStep& step) {
        giveOrder(&step.agent, FollowAsWingmanPlan());
        return Status::running;
    });
}

Plan FighterRetrievalPlan(Ship* carrier, int index) {
    return leafPlan("FighterRetrievalPlan", ShipCell(carrier), [index](const PlanKit& kit) {
        const ShipCell enemy(nullptr);
        return RIfThenElse(
            RDisabling(FlyToBay(kit.target, index, kit, enemy), helmFor(kit, kit.target),
                       PowerManagementWhileFlyingAwayFrom(enemy)),
            EnterBay(), FollowCarrier());
    });
}

// Succeeds when all that are left are in.
ProcessPtr RecallFighters() {
    return shipProcess("RecallFighters", {}, {}, [](const ShipStep& step) {
        bool allIn = true;
        for (int index = 0; index < std::ssize(step.ship->fighters); ++index) {
            if (step.first) retrieveFighter(step.ship, index);
            const Ship* fighter = fighterOf(step.ship, index);
            allIn &= !fighter || isInBay(fighter);
        }
        return succeedWhen(allIn);
    });
}

}  // namespace

void launchFighter(Ship* carrier, int index, int order, Ship* target) {
    Ship* const fighter = fighterOf(carrier, index);
    if (!fighter) return;
    if (order < fighterAttack || order > fighterFormUp) {
        debugPrint("Invalid order %d given to launchFighter\n", order);
        return;
    }
    RShipAI* const agent = isInBay(fighter) ? agentForOrder(fighter) : nullptr;
    if (!agent) return;
    if (!shipIsValid(target) || target == carrier) target = shipTargetShip(carrier);
    if (target == fighter) target = nullptr;
    giveOrder(agent,
              FighterLaunchPlan({index, FighterOrder(order), ShipCell(carrier), ShipCell(target)}));
}

void retrieveFighter(Ship* carrier, int index) {
    RShipAI* const agent = agentForOrder(fighterOf(carrier, index));
    if (!agent) return;
    if (isInBay(agent->ship))
        agent->switchOff();  // it may be waiting for its turn to leave
    else
        giveOrder(agent, FighterRetrievalPlan(carrier, index));
}

Plan RetrieveFightersPlan(Ship* target) {
    const auto rule = [](RShipAI& agent, Ship* other) {
        return mandateIf(other && shipFightersOutWhenWarpDue(agent.ship, other));
    };
    return learningPlan("RetrieveFightersPlan", ShipCell(target), rule, [](const PlanKit& kit) {
        return RSequential(
            SetRetrievingFightersFlagProcess(),
            RDisabling(RecallFighters(), RStopX(kit.point, kit.heading), kit.fly(), kit.guns(),
                       kit.power(PowerMode::goingTowardsEnemy), waitSeconds(retrievalSeconds)));
    });
}
