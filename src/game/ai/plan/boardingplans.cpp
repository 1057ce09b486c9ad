#include "game/ai/plan/boardingplans.h"

#include "game/ai/fight/maneuver.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/travelplans.h"
#include "game/ai/plan/wingmanplans.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/pursuit.h"
#include "game/core/peers.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/ship.h"
#include "game/ship/systems/facings.h"

namespace {

// Gaps between the hulls. Within the second a transporter has its full strength.
constexpr double standoff = 2500, beamingGap = 4500, raidingGap = 12000;
constexpr double patienceSeconds = 180, raidSeconds = 30;

enum class Errand {
    capture,   // it stays until the fight aboard is decided
    raid,      // on the system that the agent prefers
    delivery,  // it ends with the last group
};

int marinesAtHome(const Ship* ship) {
    return shipGetPeople(ship, ShipPeople::marines, PeopleKind::healthy);
}

bool isBoardable(const Ship* ship, const Ship* target) {
    return !shipIsGoneOrHulked(target) && target->team != ship->team &&
           !target->flags2.hasAny({ShipState2::unboardable, ShipState2::celestialBody});
}

bool hasMarinesToSend(const Ship* ship) {
    return marinesAtHome(ship) > 0 && resourceBelowLimit(ship->transporter);
}

bool beamGetsThrough(Ship* ship, Ship* other) {
    const Transportable result = IsTransportable(other, ship).result;
    return result == Transportable::yes || result == Transportable::ownShieldUp;
}

// A list that the ship's script has given its marines holds over the errand. The machine of the
// boarded ship has to hear of it, since the fight is there.
void briefParty(const RShipAI& agent, Ship* boarded, BoardingParty* aboard, Errand errand) {
    const BoardingParty* marines = shipGetMarinesParty(agent.ship);
    if (!marines || !marines->targets.empty() || errand == Errand::delivery) return;
    const std::string goal = errand == Errand::capture ? "Bridge" : agent.preferredTarget;
    if (goal.empty()) return;
    SetSabotageTargets(aboard, {&goal, 1});
    peers().netSendBoardingList(boarded, aboard);
}

// Fails when the target can't be boarded, or for a capture when nobody is left to take it.
ProcessPtr MonitorBoarding(ShipCell target, Errand errand) {
    const auto watch = [=, briefed = Ref<BoardingParty>()](const ShipStep& step) mutable {
        Ship* const other = target.get();
        if (!isBoardable(step.ship, other)) return succeedElseFail(step.agent.IsFriend(other));
        BoardingParty* const aboard = FindBoardingParty(step.ship, other);
        if (aboard && briefed != aboard)
            briefParty(step.agent, other, (briefed = aboard).get(), errand);

        if (errand == Errand::capture) return failWhen(!aboard && !hasMarinesToSend(step.ship));
        return succeedWhen(!hasMarinesToSend(step.ship) || GetBoardingRoom(other) == 0);
    };
    return shipProcess("MonitorBoarding", {target}, {}, watch);
}

// It never ends: a transport that was broken off begins anew.
ProcessPtr BeamMarinesOver(ShipCell target) {
    const auto beam = [=](const ShipStep& step) {
        const BoardingParty* marines = shipGetMarinesParty(step.ship);
        if (!marines || marines->transport || !hasMarinesToSend(step.ship)) return Status::running;
        if (!beamGetsThrough(step.ship, target.get())) return Status::running;
        step.agent.SetTarget(target.get());
        MarinesBeamOver(step.ship->security, -1);
        return Status::running;
    };
    return shipProcess("BeamMarinesOver", {target}, {}, beam, [](RShipAI& agent) {
        // A transport with nobody left to move only raises the shield again.
        BoardingParty* const marines = shipGetMarinesParty(agent.ship);
        if (MarinesGetTransitCount(marines) > 0) MarinesStopTransport(marines);
    });
}

ProcessPtr BeamMarinesBack(ShipCell other) {
    return shipProcess("BeamMarinesBack", {other}, {}, [=](const ShipStep& step) {
        const BoardingParty* aboard = FindBoardingParty(step.ship, other.get());
        if (!aboard || aboard->transport || !beamGetsThrough(step.ship, other.get()))
            return Status::running;
        step.agent.SetTarget(other.get());
        MarinesBeamBack(step.ship->security);
        return Status::running;
    });
}

ProcessPtr SucceedWhenNoPartyAboard(ShipCell other) {
    return shipProcess("SucceedWhenNoPartyAboard", {other}, {}, [=](const ShipStep& step) {
        return succeedWhen(!FindBoardingParty(step.ship, other.get()));
    });
}

ProcessPtr IfShieldIsInTheWay(ShipCell target) {
    return shipProcess("IfShieldIsInTheWay", {target}, {}, [=](const ShipStep& step) {
        const Ship* other = target.get();
        return succeedElseFail(other && hasMarinesToSend(step.ship) && GetBoardingRoom(other) > 0 &&
                               !shipTargetFacingShieldDown(step.ship, other));
    });
}

// With beams, where the ship has any: a torpedo under way would strike the bare hull.
ProcessPtr shootShieldDown(const PlanKit& kit) {
    const bool hasBeams = !kit.ship->weaponGroups.front().mounts.empty();
    const IntCell weapons = hasBeams ? IntCell(int(Shoot::primary)) : kit.shoot;
    return RecurrentIfThenElse(IfShieldIsInTheWay(kit.target), RShootAtEnemies(kit.target, weapons),
                               waitSeconds(-1));
}

// Closes in and stays there, with the work running once it is near.
ProcessPtr alongside(const PlanKit& kit, ProcessPtr work) {
    ProcessPtr phases =
        RSequential(RDisabling(RWithinRange(kit.target, NumberCell(bothRadii(kit) + beamingGap)),
                               kit.power(PowerMode::goingTowardsEnemy)),
                    RDisabling(std::move(work), kit.power(PowerMode::boarding)));
    return RDisabling(kit.gone(),
                      RStickToTargetShip(kit.target, NumberCell(standoff), kit.point, kit.heading),
                      keepClearOfPlanet(kit), kit.fly(), std::move(phases));
}

ProcessPtr losePatience() { return FailAfterWaitingNSeconds(NumberCell(patienceSeconds)); }

Plan boardingPlan(std::string_view name, Ship* target, bool shoots) {
    return leafPlan(name, ShipCell(target), [shoots](const PlanKit& kit) {
        ProcessPtr work =
            RDisabling(BeamMarinesOver(kit.target), shoots ? shootShieldDown(kit) : losePatience());
        return RDisabling(MonitorBoarding(kit.target, Errand::capture),
                          alongside(kit, std::move(work)));
    });
}

// A fresh crew throws any raiders out.
bool isWorn(const Ship* ship) {
    constexpr float wornHull = 0.35f;
    return !ship->hull || ship->hull->efficiency < wornHull;
}

// There is no time to shoot a shield down, and a ship that is outnumbered needs its marines.
Verdict raidRule(RShipAI& agent, Ship* target) {
    constexpr double leastOdds = 0.75;
    const Ship* ship = agent.ship;
    if (!isBoardable(ship, target) || !isWorn(target) || !hasMarinesToSend(ship) ||
        !ship->boardingParties.empty())
        return Verdict::veto;
    if ((ship->flags | target->flags).hasAny(shipCloakStates) ||
        (ship->flags2 | target->flags2).hasAny({ShipState2::caged, ShipState2::caging}))
        return Verdict::veto;
    return chooseIf(spaceRule(agent) == Verdict::choose && shipsInSamePlace(ship, target) &&
                    shipGapDistance(ship, target) < raidingGap && GetBoardingRoom(target) > 0 &&
                    MarinesStrengthRatio(ship, target) >= leastOdds &&
                    shipTargetFacingShieldDown(ship, target));
}

Plan sequence(std::string_view name, std::vector<Plan> steps) {
    return std::make_shared<RPlan>(name, PlanType::sequence, std::move(steps));
}

}  // namespace

Plan BoardShipPlan(Ship* target) { return boardingPlan("BoardShipPlan", target, true); }

Plan BoardShipThenLoiterPlan(Ship* target, Ship* second, int shoots) {
    const Plan board =
        shoots ? BoardShipPlan(target) : boardingPlan("BoardShipPlan", target, false);
    const Plan loiter = second ? LoiterAroundShipPlan(second) : LoiterAroundCurrentLocationPlan();
    return sequence("BoardShipThenLoiterPlan", {board, loiter});
}

Plan CaptureShipPlan(Ship* target, Ship* leader) {
    return sequence("CaptureShipPlan", {boardingPlan("WingmanBoardShipPlan", target, true),
                                        FollowAsWingmanAfterShipCapturedPlan(leader)});
}

Plan TransportToShipPlan(Ship* other) {
    return leafPlan("TransportToShipPlan", ShipCell(other), [](const PlanKit& kit) {
        return RSequential(
            RDisabling(MonitorBoarding(kit.target, Errand::delivery),
                       alongside(kit, RDisabling(BeamMarinesOver(kit.target), losePatience()))),
            stopThenAIOff(kit, PowerMode::boarding));
    });
}

Plan RetrieveBoardingPartyPlan(Ship* other) {
    return leafPlan("RetrieveBoardingPartyPlan", ShipCell(other), [](const PlanKit& kit) {
        return RDisabling(SucceedWhenNoPartyAboard(kit.target),
                          alongside(kit, RDisabling(BeamMarinesBack(kit.target), losePatience())));
    });
}

Plan BoardingPartyAttackResourcePlan(Ship* target) {
    return learningPlan("BoardingPartyAttackResourcePlan", ShipCell(target), raidRule,
                        [](const PlanKit& kit) {
                            return RDisabling(MonitorBoarding(kit.target, Errand::raid),
                                              alongside(kit, BeamMarinesOver(kit.target)),
                                              RShootAtEnemies(kit.target, kit.shoot),
                                              FailAfterWaitingNSeconds(NumberCell(raidSeconds)));
                        });
}
