#include "game/ai/plan/escortplans.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/threats.h"
#include "game/ai/fight/repertoire.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/plan/wingmanplans.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/formation.h"
#include "game/ai/process/orbit.h"
#include "game/ai/warp/wingmanwarp.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/wingmen.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

constexpr double secondsUnseen = 20;

struct Duty {
    // Without a ward in its system the escort guards itself.
    const Ship* guarded(const Ship* ship) const {
        const Ship* other = ward.get();
        return !shipIsGoneOrHulked(other) && shipsInSamePlace(ship, other) ? other : ship;
    }
    Plan escort() const { return DefendTargetEscortPlan(ward.get(), startAttack, breakOff); }
    Plan attack(Ship* enemy) const {
        return DefendTargetAttackPlan(enemy, ward.get(), startAttack, breakOff);
    }

    ShipCell ward;
    double startAttack, breakOff;
};

Ship* enemyHolder(const RShipAI& agent) {
    Ship* const holder = agent.ship->tractorHolder.get();
    return agent.IsEnemy(holder) && !shipIsGoneOrHulked(holder) ? holder : nullptr;
}

Ship* intruder(RShipAI& agent, const Duty& duty) {
    if (Ship* holder = enemyHolder(agent)) return holder;
    const NearestEnemy enemy =
        shipNearestEnemyToFight(agent.ship, shipPosition(duty.guarded(agent.ship)));
    return enemy.distance < duty.startAttack ? enemy.ship : nullptr;
}

ProcessPtr AttackIntruders(const Duty& duty) {
    return shipProcess("AttackIntruders", {duty.ward}, {}, [duty](const ShipStep& step) {
        if (Ship* enemy = intruder(step.agent, duty))
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, duty.attack(enemy));
        else if (shipIsGoneOrHulked(duty.ward.get()) && shipGetLeader(step.ship))
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0,
                                          WingmanWaitInFormationForEnemyToAttackPlan());
        return Status::running;
    });
}

bool isDealtWith(RShipAI& agent, const Duty& duty, const Ship* enemy) {
    if (shipIsGoneOrHulked(enemy) || !agent.IsEnemy(enemy)) return true;
    if (enemyHolder(agent) == enemy) return false;
    return !shipsInSamePlace(agent.ship, enemy) || agent.TimeSinceGlimpse(enemy) > secondsUnseen ||
           shipDistance(duty.guarded(agent.ship), enemy) >
               std::max(duty.breakOff, duty.startAttack);
}

ProcessPtr ReturnToWard(ShipCell enemy, const Duty& duty) {
    return shipProcess("ReturnToWard", {enemy, duty.ward}, {}, [=](const ShipStep& step) {
        step.agent.RefreshNearestPlanet();
        if (Ship* holder = enemyHolder(step.agent); holder && holder != enemy.get())
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, duty.attack(holder));
        else if (isDealtWith(step.agent, duty, enemy.get()))
            step.agent.SendPlannerMessage(PM_SET_PLAN, 0, duty.escort());
        return Status::running;
    });
}

// Abeam on the side where the escort is, so that several of them don't want the same place.
DVector placeBeside(const Ship* ship, const Ship* ward) {
    const DVector local =
        mat3dTransMulVec(shipOrientation(ward), shipPosition(ship) - shipPosition(ward));
    return unitOr({local.x, local.y, 0}, {1, 0, 0}) * (1.5 * SafeDistanceFromShip(ship, ward));
}

// Ends when the ward goes or comes back.
ProcessPtr keepStation(const PlanKit& kit, const Duty& duty) {
    const Ship* ward = duty.guarded(kit.ship);
    const bool alone = ward == kit.ship;
    const auto changed = [=](const ShipStep& step) {
        return succeedWhen((duty.guarded(step.ship) == step.ship) != alone);
    };
    ProcessPtr flight = alone ? LoiterAroundCurrentLocation(NumberCell(loiterRadius(kit.ship)),
                                                            kit.point, kit.heading)
                              : RFollowPattern(duty.ward, VectorCell(placeBeside(kit.ship, ward)),
                                               kit.point, kit.heading);
    return RDisabling(shipProcess("SucceedWhenWardComesOrGoes", {duty.ward}, {}, changed),
                      std::move(flight), keepClearOfPlanet(kit),
                      helmFor(kit, alone ? ShipCell() : duty.ward));
}

}  // namespace

Plan DefendTargetEscortPlan(Ship* ward, double startAttack, double breakOff) {
    const Duty duty{ShipCell(ward), startAttack, breakOff};
    return leafPlan("DefendTargetEscortPlan", [duty](const PlanKit& kit) {
        kit.agent.SetPlanet(nullptr);
        kit.agent.SetTargetOnly(nullptr);
        return RSequential(SetEscortingFlagProcess(),
                           RDisabling(AttackIntruders(duty), keepStation(kit, duty), kit.guns(),
                                      kit.power(PowerMode::flyingAway), MonitorCloaking(),
                                      WatchForWingmanBossDoingOutOfSystemWarp()));
    });
}

Plan DefendTargetAttackPlan(Ship* enemy, Ship* ward, double startAttack, double breakOff) {
    const Duty duty{ShipCell(ward), startAttack, breakOff};
    const auto build = [duty](const PlanKit& kit) {
        kit.agent.SetPlanet(nullptr);
        kit.agent.SetTarget(kit.target.get());
        kit.agent.SelectMemoryFile(kit.target.get());
        return RSequential(SetAttackingFlagProcess(),
                           RConcurrent(ReturnToWard(kit.target, duty), MonitorCloaking(),
                                       WatchForWingmanBossDoingOutOfSystemWarp()));
    };
    return learningChoice("DefendTargetAttackPlan", ShipCell(enemy), {}, defenceManeuvers(enemy),
                          build);
}
