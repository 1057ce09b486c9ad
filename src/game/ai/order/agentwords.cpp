// The words that a ship's agent knows.
#include "base/text.h"
#include "game/ai/order/cameraorders.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/order/switches.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/objects.h"

#include <algorithm>

namespace {

// The parameters of its action say which argument a word needs. With any other it does nothing.
struct Word {
    template <class Result>
    Word(std::string_view word, Result (*action)(RShipAI*))
        : text(word),
          act([action](RShipAI* agent, const CommandArgument&) { return call(action, agent); }) {}

    template <class Result, class Argument>
    Word(std::string_view word, Result (*action)(RShipAI*, Argument), bool takesNoShip = false)
        : text(word), act([=](RShipAI* agent, const CommandArgument& given) {
              const Argument* argument = std::get_if<Argument>(&given);
              if (!argument) return false;
              if constexpr (std::is_pointer_v<Argument>)
                  if (!*argument && !takesNoShip) return false;
              return call(action, agent, *argument);
          }) {}

    // An action without a result answers false.
    template <class Result, class... Arguments>
    static bool call(Result (*action)(Arguments...), Arguments... arguments) {
        if constexpr (std::is_void_v<Result>)
            return action(arguments...), false;
        else
            return action(arguments...);
    }

    std::string_view text;
    std::function<bool(RShipAI*, const CommandArgument&)> act;
};

constexpr bool orNoShip = true;

template <bool (*order)(RShipAI*)>
void quietly(RShipAI* agent) {
    order(agent);
}

template <bool (*order)(RShipAI*)>
bool whicheverShip(RShipAI* agent, Ship*) {
    return order(agent);
}

bool avoid(RShipAI* agent, Ship* other) {
    agent->SetAvoidShip(other);
    return true;
}

bool setAvoidDistance(RShipAI* agent, double distance) {
    agent->avoidDistance = distance;
    return true;
}

void makeEnemy(RShipAI* agent, Ship* other) { agent->toldToAttack = other; }

bool flyInto(RShipAI* agent, WorldObject* object) {
    return object->object && orderGoTo(agent, DVector(object->object->position));
}

void switchTractor(RShipAI* agent, std::string_view state) {
    if (textEqualNoCase(state, "off")) tractorRelease(agent->ship);
}

bool followClosely(RShipAI* agent, Ship* other) {
    const double radii = double(agent->ship->radius) + other->radius;
    return orderXFollow(agent, other, 2 * radii, radii);
}

const Word words[] = {
    {"AffectedByGravity", orderAffectedByGravity},
    {"AffectedByTractoring", orderAffectedByTractoring},
    {"blindlyshoot", orderBlindlyShoot},
    {"breakdown", orderBreakdown},
    {"caOff", orderCollisionAvoidanceOff},
    {"caOn", orderCollisionAvoidanceOn},
    {"clearCAOffFor", orderClearIgnoreCollisions},
    {"cloak", orderCloak},
    {"cloakatwill", orderCloakAtWill},
    {"coastthenstop", orderCoastThenStop},
    {"DeleteWingman", orderDeleteWingman},
    {"ereverse", orderEmergencyReverse},
    {"estop", orderEmergencyStop},
    {"flee", orderFleeEnemies},
    {"GunnerFireAtMyTargetOnly", orderGunnerFireOnTargetOnly},
    {"GunnerFireAtAnyEnemy", orderGunnerFireAtAnyEnemy},
    {"GunnerCeaseFire", orderGunnerCeaseFire},
    {"GunnerWithoutHelmsman", orderGunnerWithoutHelmsman},
    {"HelmsmanEvasiveManeuvers", orderHelmsmanEvasiveManeuvers},
    {"HelmsmanFollowTarget", orderHelmsmanFollowTarget},
    {"HelmsmanMaintainCourse", orderHelmsmanMaintainCourse},
    {"HelmsmanOrbitTarget", orderHelmsmanOrbitTarget},
    {"immovable", orderImmovable},
    {"movable", orderMovable},
    {"ShotCAOff", orderShotCollisionAvoidanceOff},
    {"ShotCAOn", orderShotCollisionAvoidanceOn},
    {"StayCloaked", orderStayCloaked},
    {"StayUncloaked", orderStayUncloaked},
    {"Stop", orderStop},
    {"StopThenOff", orderStopThenAIOff},
    {"tailgunner", orderTailGunner},
    {"uncloak", orderUncloak},
    {"UnaffectedByGravity", orderUnaffectedByGravity},
    {"UnaffectedByTractoring", orderUnaffectedByTractoring},
    {"XStop", orderXStop},
    {"XTargetOff", orderExclusiveTargetOff},
    {"XTargetOn", orderExclusiveTargetOn},
    {"+", +[](RShipAI* agent) { return orderRewardAI(agent, 1); }},
    {"-", +[](RShipAI* agent) { return orderRewardAI(agent, -1); }},
    {"AIFollowsEnemiesOutOfSystem",
     +[](RShipAI* agent) { return orderFollowEnemiesOutOfSystem(agent, true); }},
    {"ClearAvoidShip", +[](RShipAI* agent) { return avoid(agent, nullptr); }},
    {"currentplan", +[](RShipAI* agent) { printCurrentPlan(agent->ship); }},
    {"CurrentPlanMyTarget", quietly<orderPrintCurrentPlan>},
    {"JamTeam", quietly<orderJamTeam>},
    {"JamTeamMyTarget", quietly<orderJamTeamMyTarget>},
    {"LearnOn", +[](RShipAI* agent) { return orderLearn(agent, true); }},
    {"LearnOff", +[](RShipAI* agent) { return orderLearn(agent, false); }},
    {"Off", quietly<orderAIOff>},
    {"On", quietly<orderAIOn>},
    {"ShieldsDownWhileWaiting", quietly<orderShieldsDownWhileWaiting>},
    {"ShieldsNOTDownWhileWaiting", quietly<orderShieldsUpWhileWaiting>},
    {"ShipOrbitAndFaceShip",
     +[](RShipAI* agent) { return orderShipOrbitAndFaceShip(agent, nullptr); }},

    // With a ship.
    {"Attack", orderAttack, orNoShip},
    {"AttackInitiallyCloaked", orderAttackInitiallyCloaked, orNoShip},
    {"Wait", whicheverShip<orderWait>, orNoShip},
    {"WaitAfar", whicheverShip<orderWaitAfar>, orNoShip},
    {"AttackEng", orderAttackEngineering},
    {"AttackImpulse", orderAttackImpulse},
    {"AttackWarp", orderAttackWarp},
    {"AttackMyTarget", orderWingmanAttack},
    {"AvoidShip", avoid},
    {"BlowUpNearEnemy", orderBlowUpNear},
    {"BuzzAroundShip", orderBuzzAroundShip},
    {"camerafollow", orderCameraFollow},
    {"caOffFor", orderIgnoreCollisionsWith},
    {"CaptureMyTarget", orderWingmanCapture},
    {"CrashIntoShip", orderCrashInto},
    {"Crew", orderCrewInfo},
    {"DefendMyTarget", orderWingmanDefend},
    {"DefendShip", orderDefend},
    {"dumbattack", orderDumbAttack},
    {"enemy", makeEnemy},
    {"enemytokill", makeEnemy},
    {"FaceAndFollow", orderFaceAndFollow},
    {"FaceAndShoot", orderFaceAndShoot},
    {"FleeShip", orderFleeShip},
    {"FlyToShipThenAIOff", orderFlyToShipThenAIOff},
    {"Follow", orderFollow},
    {"GetBoardingParty", orderGetBoardingParty},
    {"FollowAndShoot", orderFollowAndShoot},
    {"GDDSRamAttack", orderGDDSRamAttack},
    {"HideBehindPlanet", orderHideBehindPlanet},
    {"MakeWingmanOfMine", orderAddWingman},
    {"OrbitShip", orderOrbit},
    {"PolarRetreat", orderPolarRetreat},
    {"RamAttack", orderRamAttack},
    {"SearchForCloakedShip", orderSearchForCloakedShip},
    {"ShipOrbitShip", orderShipOrbitShip},
    {"ShootAt", orderShootAt},
    {"stickto", orderStickTo},
    {"StopAndFace", orderStopAndFace},
    {"Tractor", orderTractor},
    {"TractorAndPummel", orderTractorAndPummel},
    {"TractorFight1", orderTractorFight1},
    {"Transport", orderTransportCrew},
    {"WaitInOrbit", orderWaitInOrbit},
    {"web", orderWebShip},
    {"XFollow", followClosely},
    {"XSamePlace", +[](RShipAI* agent, Ship* other) { return orderXFollow(agent, other, 0, 0); }},
    {"board", +[](RShipAI* agent, Ship* other) { return orderBoard(agent, other, nullptr, 1); }},
    {"shootphaser1xat",
     +[](RShipAI* agent, Ship* other) {
         return orderShootPhaser1x(agent, other, {Shoot::primary, Shoot::fore});
     }},
    {"shootphoton1xat",
     +[](RShipAI* agent, Ship* other) {
         return orderShootPhoton1x(agent, other, {Shoot::secondary, Shoot::fore});
     }},

    // With something else.
    {"AvoidShipDist", setAvoidDistance},
    {"BuzzAroundPoint",
     +[](RShipAI* agent, Vector at) { return orderBuzzAroundPoint(agent, DVector(at)); }},
    {"crashintoobject", flyInto},
    {"goto", orderGoTo},
    {"goaroundenemiesto", orderGoToAvoidingEnemies},
    {"Learn", +[](RShipAI* agent, int on) { return orderLearn(agent, on != 0); }},
    {"Save", +[](RShipAI* agent, int on) { return orderSaveAI(agent, on != 0); }},
    {"Tractor", switchTractor},
};

// Written just so, these make no agent for a ship that has none.
constexpr std::string_view idleWords[] = {"+", "-", "learn", "on", "off", "save"};

}  // namespace

bool RShipAI::HandleCommand(std::string_view word, const CommandArgument& argument) {
    if (!admitOrder(this)) return false;
    const auto alive = ship->ai;  // a script that hears of the order may delete the ship
    // One word may have a row for each kind of argument.
    for (const Word& row : words)
        if (textEqualNoCase(row.text, word) && row.act(this, argument)) return true;

    Ship* const* leader = std::get_if<Ship*>(&argument);
    if (leader && textStartsNoCase(word, "fp"))
        orderFollowAtFormationPosition(this, *leader, word.substr(2));
    return false;
}

bool IssueAICommand(Ship* ship, std::string_view word, const CommandArgument& argument) {
    if (!ship || (!ship->ai && std::ranges::count(idleWords, word) > 0)) return false;
    if (!agentForOrder(ship)) return false;
    const auto agent = ship->ai;
    return agent->Command(word, argument);
}
