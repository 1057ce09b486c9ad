#include "game/ai/order/combatorders.h"

#include "game/ai/combat/fighters.h"
#include "game/ai/fight/cloakattack.h"
#include "game/ai/fight/engage.h"
#include "game/ai/fight/fightplan.h"
#include "game/ai/fight/nearplanet.h"
#include "game/ai/fight/retreats.h"
#include "game/ai/fight/search.h"
#include "game/ai/fight/terrainplans.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/contract.h"
#include "game/ai/plan/attackplans.h"
#include "game/ai/plan/boardingplans.h"
#include "game/ai/plan/crewplans.h"
#include "game/ai/plan/escortplans.h"
#include "game/ai/plan/followplans.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/plan/tractorplans.h"
#include "game/ai/plan/travelplans.h"
#include "game/core/debug.h"
#include "game/resource/marines.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr ShootFlags usualGroups = shootAllGroups.without(Shoot::heavy2);
constexpr double anyDistance = 1e50, fleeDistance = 20000;

// For the orders to which "no ship" means something. A dead ship counts as none.
bool admitOptional(const RShipAI* agent, Ship*& other, const char* about, const char* without) {
    if (!shipIsValid(other)) other = nullptr;
    return other ? admitOrderAbout(agent, other, about) : admitOrder(agent, without);
}

bool admitNearPlanet(RShipAI* agent, Ship* target, const Ship* planet, const char* text) {
    if (!admitOrderAbout(agent, target)) return false;
    debugPrint(text, nameOf(agent), nameOf(target), nameOf(planet));
    agent->SetTarget(target);
    return true;
}

bool admitWaitInOrbit(RShipAI* agent, const Ship* centre) {
    if (!admitOrderAbout(agent, centre, "", Self::allowed)) return false;
    const DVector at = shipPosition(centre);
    debugPrint("%s ordered to wait in orbit around %s @(%10.2e %10.2e %10.2e)\n", nameOf(agent),
               nameOf(centre), at.x, at.y, at.z);
    agent->mode.clear(AgentMode::attackOrder);
    return true;
}

bool isGaseousShell(const SystemBody& body) {
    using enum BodySubtype;
    return body.type == BodyType::shell &&
           (body.subtype == corona || body.subtype == atmosphere || body.subtype == gasGiant);
}

}  // namespace

bool orderAttack(RShipAI* agent, Ship* target) {
    if (!admitOptional(agent, target, "%s ordered to attack %s\n",
                       "%s ordered to attack enemies\n"))
        return false;
    agent->mode.set(AgentMode::attackOrder);
    if (!target) return giveOrder(agent, WaitPlan(anyDistance));
    agent->SetTarget(target);
    return giveOrder(agent, FightPlan(target));
}

bool orderAttackInitiallyCloaked(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to attack (initially cloaked) %s\n"))
        return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, CloakFlyToShipDecloakUnloadWeaponsPlan(target));
}

bool orderAttackEngineering(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to attack engineering on %s\n")) return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, FightPlan(target, "Engineering"));
}

bool orderAttackImpulse(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to attack impulse on %s\n")) return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, FightPlan(target, "Impulse"));
}

bool orderAttackWarp(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to attack warp cells on %s\n")) return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, FightPlan(target, "Warp"));
}

bool orderDumbAttack(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to (dumb) attack %s\n")) return false;
    return giveOrder(agent, DumbAttackPlan(target));
}

bool orderFaceAndFollow(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to face and follow %s\n")) return false;
    return giveOrder(agent, FaceAndFollowEnemyPlan(target));
}

bool orderFaceAndShoot(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to face and shoot %s\n")) return false;
    return giveOrderAgainst(agent, target, FaceAndShootPlan(Shoot::starboard, target));
}

bool orderFollowAndShoot(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to follow and shoot %s\n")) return false;
    agent->mode.set(AgentMode::attackOrder);
    agent->SetTarget(target);
    return giveOrder(agent, FollowAndShootPlan(target));
}

bool orderStickTo(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to stick to %s\n")) return false;
    agent->SetTarget(target);
    return giveOrder(agent, JustStickToTargetShipPlan(target));
}

bool orderSearchForCloakedShip(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to search for cloaked ship %s\n")) return false;
    agent->SetTarget(target);
    return giveOrder(agent, SearchForCloakedShipPlan(target, usualGroups | shootAllArcs));
}

bool orderBlowUpNear(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to blow up near %s\n")) return false;
    return giveOrder(agent, BlowUpNearEnemyPlan(target));
}

bool orderCrashInto(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to crash into %s \n", Self::allowed))
        return false;
    return giveOrder(agent, FollowShipPlan(other, 0, 0));
}

bool orderRamAttack(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to RamAttack %s\n")) return false;
    return giveOrder(agent, RamAttackPlan(target));
}

bool orderGDDSRamAttack(RShipAI* agent, Ship* target) {
    if (!admitOrderAbout(agent, target, "%s ordered to GDDSRamAttack %s\n")) return false;
    return giveOrder(agent, GDDSRamAttackPlan(target));
}

bool orderSpinAndShoot(RShipAI* agent, Ship* target, double rate) {
    return admitOptional(agent, target, "%s ordered to spin and shoot %s\n",
                         "%s ordered to spin and shoot\n") &&
           giveOrder(agent, SpinAndShootPlan(target, rate));
}

bool orderSpinInPlaceAndShoot(RShipAI* agent, double rate) {
    if (!admitOrder(agent)) return false;
    return giveOrder(agent, SpinInPlaceAndShootPlan(rate));
}

bool orderSpinAndShootAndBlowUp(RShipAI* agent, Ship* target, double rate, double distance) {
    if (!admitOptional(agent, target, "", "")) return false;
    debugPrint("%s ordered to spin and shoot and blow up if closer than %f to %s\n", nameOf(agent),
               distance, target ? nameOf(target) : "enemy");
    return giveOrder(agent, SpinAndShootAndBlowUpPlan(target, rate, std::abs(distance)));
}

bool orderDiveAtNearPlanet(RShipAI* agent, Ship* target, Ship* planet) {
    return admitNearPlanet(agent, target, planet, "%s ordered to dive at %s near planet %s\n") &&
           giveOrder(agent, DiveAtTargetShipNearPlanetPlan(target, planet));
}

bool orderStickToNearPlanet(RShipAI* agent, Ship* target, Ship* planet) {
    return admitNearPlanet(agent, target, planet, "%s ordered to stick to %s near planet %s\n") &&
           giveOrder(agent, StickToTargetShipNearPlanetPlan(target, planet));
}

bool orderFlyAwayNearPlanet(RShipAI* agent, Ship* target, Ship* planet) {
    return admitNearPlanet(agent, target, planet,
                           "%s ordered to fly away from %s near planet %s\n") &&
           giveOrder(agent,
                     FlyAwayFromTargetShipNearPlanetPlan(target, planet, std::numbers::pi / 4));
}

bool orderLookForEnemyNearPlanet(RShipAI* agent) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to look for enemy near planet %s\n", nameOf(agent),
               nameOf(agent->NearestPlanet()));
    return giveOrder(agent, LookForEnemyNearPlanetPlan(nullptr));
}

bool orderShootAt(RShipAI* agent, Ship* target) {
    if (!admitOptional(agent, target, "%s ordered to shoot at %s\n", "%s ordered to just shoot\n"))
        return false;
    if (target) agent->SetTarget(target);
    return giveShootingOrder(agent, JustShootPlan());
}

bool orderBlindlyShoot(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to blindly shoot\n")) return false;
    return giveShootingOrder(agent, BlindlyShootPlan(usualGroups | Shoot::fore));
}

bool orderShootPhaser1x(RShipAI* agent, Ship* target, ShootFlags flags) {
    if (!admitOrderAbout(agent, target, "%s ordered to shoot phaser 1 time at %s\n")) return false;
    return giveShootingOrder(agent, ShootPhaser1xPlan(target, flags));
}

bool orderShootPhoton1x(RShipAI* agent, Ship* target, ShootFlags flags) {
    if (!admitOrderAbout(agent, target, "%s ordered to shoot photon 1 time at %s\n")) return false;
    return giveShootingOrder(agent, ShootPhoton1xPlan(target, flags));
}

bool orderAllButArcGunning(RShipAI* agent, Shoot arc) {
    constexpr const char* names[weaponArcCount] = {"Fore", "Aft", "Port", "Starboard"};
    for (int i = 0; i < weaponArcCount; ++i) {
        if (shootArc(i) != arc || !admitOrder(agent)) continue;
        debugPrint("%s ordered to do AllBut%sGunning\n", nameOf(agent), names[i]);
        return giveShootingOrder(
            agent, ShootAtWhatUserTargetedPlan(usualGroups | shootAllArcs.without(arc)));
    }
    return false;
}

bool orderTractor(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to tractor %s\n")) return false;
    return giveOrder(agent, TractorPlan(other));
}

bool orderTractorAndPummel(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to tractor and pummel %s\n")) return false;
    return giveOrder(agent, TractorAndPummelPlan(other));
}

bool orderTractorAndGoToPoint(RShipAI* agent, Ship* other, DVector point) {
    if (!admitOrderAbout(agent, other)) return false;
    debugPrint("%s ordered to tractor %s and then goto (%f %f %f)\n", nameOf(agent), nameOf(other),
               point.x, point.y, point.z);
    return giveOrder(agent, TractorAndGoToPointPlan(other, point));
}

bool orderTractorFight1(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to tractor fight1 %s\n")) return false;
    return giveOrderAgainst(agent, other, TractorFightPlan(other));
}

bool orderWebShip(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to shoot web cannon at %s\n", Self::allowed))
        return false;
    return giveOrder(agent, WebShipPlan(other));
}

bool orderBoard(RShipAI* agent, Ship* target, Ship* second, int kind) {
    if (!admitOrderAbout(agent, target, "%s ordered to board %s\n")) return false;
    return giveOrder(agent,
                     BoardShipThenLoiterPlan(target, shipIsValid(second) ? second : nullptr, kind));
}

bool orderTransportCrew(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to transport crew to %s\n")) return false;
    return giveOrder(agent, TransportToShipPlan(other));
}

bool orderGetBoardingParty(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to getboarding party off %s\n")) return false;
    const auto needsFetching = [agent](const auto& party) {
        return party->home == agent->ship &&
               PeopleGetQuantity(&party->people, PeopleKind::wounded) > 0;
    };
    if (std::ranges::none_of(other->boardingParties, needsFetching)) return false;
    const std::vector steps{RetrieveBoardingPartyPlan(other), BuzzAroundShipPlan(other),
                            LoiterAroundCurrentLocationPlan()};
    return giveOrder(
        agent, std::make_shared<RPlan>("GetBoardingPartyThenLoiter", PlanType::sequence, steps));
}

bool orderDefend(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to defend %s\n", Self::allowed)) return false;
    return giveOrder(agent, DefendTargetEscortPlan(other, 20000, 40000));
}

bool orderDefendTerrain(RShipAI* agent, std::string_view terrain, double startAttack,
                        double breakOff, DVector point) {
    if (!admitOrder(agent)) return false;
    const std::string name(terrain);
    breakOff = std::max(breakOff, startAttack + 1000);
    debugPrint("%s ordered to defend terrain %s DStartAttack %f DBreakOffAttack %f\n",
               nameOf(agent), name.c_str(), startAttack, breakOff);
    const SystemBody* body = systemFindBodyByName(shipStarSystemRecord(agent->ship), name);
    if (!body) {
        debugPrint("Terrain %s not found - DefendTerrain command for %s ignored.\n", name.c_str(),
                   nameOf(agent));
        return false;
    }
    if (body->type == BodyType::belt)
        return giveOrder(agent, DefendAsteroidBeltLoiterPlan(body, startAttack, breakOff, point));
    if (isGaseousShell(*body))
        return giveOrder(agent, DefendAtmosphereLoiterPlan(body, startAttack, breakOff, point));
    debugPrint("Terrain %s type not supported - DefendTerrain command for %s ignored.\n",
               name.c_str(), nameOf(agent));
    agent->switchOn();
    return true;
}

bool orderWait(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to wait to attack\n")) return false;
    agent->mode.set(AgentMode::attackOrder);
    return giveOrder(agent, WaitPlan(10000));
}

bool orderWaitAfar(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to wait to attack (from afar)\n")) return false;
    agent->mode.set(AgentMode::attackOrder);
    return giveOrder(agent, WaitPlan(100000));
}

bool orderWaitUntilWithin(RShipAI* agent, double distance) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to wait to attack until enemy gets within distance %f\n", nameOf(agent),
               distance);
    agent->mode.set(AgentMode::attackOrder);
    return giveOrder(agent, WaitPlan(distance));
}

bool orderWaitInOrbit(RShipAI* agent, Ship* centre) {
    return admitWaitInOrbit(agent, centre) && giveOrder(agent, WaitInOrbitPlan(centre));
}

bool orderWaitInOrbitForEnemyToGetClose(RShipAI* agent, Ship* centre, double distance) {
    return admitWaitInOrbit(agent, centre) &&
           giveOrder(agent, WaitInOrbitForEnemyToGetClosePlan(centre, distance));
}

bool orderFleeEnemies(RShipAI* agent) {
    if (!admitOrder(agent, "%s ordered to flee enemies\n")) return false;
    return giveOrder(agent, FleeEnemiesPlan());
}

bool orderFleeShip(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to flee\n")) return false;
    return giveOrder(agent, FleeShipPlan(other, fleeDistance));
}

bool orderHideBehindPlanet(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to hide from %s behind nearest planet\n"))
        return false;
    return giveOrder(agent, HideBehindPlanetPlan(other));
}

bool orderPolarRetreat(RShipAI* agent, Ship* other) {
    if (!admitOrderAbout(agent, other, "%s ordered to polar retreat from %s\n")) return false;
    return giveOrder(agent, PolarRetreatPlan(other));
}

bool orderLaunchFighter(RShipAI* agent, int index, int order, Ship* target) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to launch fighter %d\n", nameOf(agent), index);
    launchFighter(agent->ship, index, order, target);
    return true;
}

bool orderRetrieveFighter(RShipAI* agent, int index) {
    if (!admitOrder(agent)) return false;
    debugPrint("%s ordered to retrieve fighter %d\n", nameOf(agent), index);
    retrieveFighter(agent->ship, index);
    return true;
}
