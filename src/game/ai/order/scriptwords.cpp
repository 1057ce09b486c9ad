// The words by which scripts give orders. docs/orders.md is made from their table.
#include "base/state.h"
#include "base/text.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/cameraorders.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/order/placement.h"
#include "game/ai/order/scriptarguments.h"
#include "game/ai/order/statbattle.h"
#include "game/ai/order/switches.h"
#include "game/ai/order/warporders.h"
#include "game/core/debug.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/macros.h"
#include "game/weapon/effects/cage.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/wingmen.h"

#include <algorithm>
#include <tuple>

namespace {

// The parameters of its action say what a word reads. When the first is a ship or its agent, that
// is who gets the order, and without one nothing happens.
struct Word {
    template <class Result, class... Parameters>
    Word(std::string_view word, Result (*action)(Parameters...), std::string_view help)
        : text(word),
          about(help),
          letters((std::string() + ... + CommandReader::letters(std::decay_t<Parameters>{}))),
          act([action](CommandReader& reader) {
              std::tuple<std::decay_t<Parameters>...> arguments;
              std::apply([&](auto&... each) { (reader.read(each), ...); }, arguments);
              if constexpr (std::is_pointer_v<std::tuple_element_t<0, decltype(arguments)>>)
                  if (!std::get<0>(arguments)) return;
              std::apply(action, arguments);
          }) {}

    std::string_view text, about;
    std::string letters;
    std::function<void(CommandReader&)> act;
};

struct AICommandBuffer {
    CommandSlots slots{};
};

ProgramState<AICommandBuffer> buffer;

template <auto order, auto value>
void with(RShipAI* agent) {
    order(agent, value);
}

void avoid(RShipAI* agent, Ship* other, double distance) {
    agent->SetAvoidShip(other);
    agent->avoidDistance = distance;
}

template <int distance>
void avoidAt(RShipAI* agent, Ship* other) {
    avoid(agent, other, distance);
}

template <char... position>
void inFormation(RShipAI* agent, Ship* leader) {
    constexpr char text[] = {position..., 0};
    orderFollowAtFormationPosition(agent, leader, text);
}

void addWingman(Ship* leader, Ship* wingman) {
    if (wingman) shipAttachToLeader(leader, wingman);
}

void flyBy(RShipAI* agent, DVector direction, DVector offset, Ship* subject) {
    orderCameraFlyBy(agent, subject, direction, offset);
}

void createSquadronOf7(Ship* leader, Ship* a, Ship* b, Ship* c, Ship* d, Ship* e, Ship* f,
                       Ship* g) {
    createSquadron(leader, std::array{a, b, c, d, e, f, g});
}

void flyInDirection(Ship* ship, DVector direction, double speed) {
    shipOrderFlyInDirection(ship, vec3dToFloats(direction), float(speed));
}

void launchAtOwnTarget(RShipAI* agent, int index, int order) {
    orderLaunchFighter(agent, index, order, shipTargetShip(agent->ship));
}

void warpToSystem(RShipAI* agent, std::string_view system, DVector point) {
    orderWarpToLocationInAnotherSystem(agent, system, point, {});
}

void warpToLocation(RShipAI* agent, Location location, DVector point) {
    orderWarpToLocationInAnotherQSS(agent, location, point, {});
}

const Word words[] = {
    {"attack", orderAttack, "fights it; without one, any enemy that it sees"},
    {"AttackInitiallyCloaked", orderAttackInitiallyCloaked,
     "approaches it cloaked, then fights it"},
    {"AffectedByGravity", orderAffectedByGravity, "bodies pull at it again"},
    {"AffectedByTractoring", orderAffectedByTractoring, "tractor beams move it again"},
    {"addWingman", addWingman,
     "the second ship becomes its wingman: it forms up, and leaves its place only on an order"},
    {"AIFollowsEnemiesOutOfSystem", with<orderFollowEnemiesOutOfSystem, true>,
     "it follows an enemy to another system"},
    {"AIDoesNotFollowEnemiesOutOfSystem", with<orderFollowEnemiesOutOfSystem, false>,
     "it lets such an enemy go"},
    {"attackeng", orderAttackEngineering, "fights it, preferring \"Engineering\""},
    {"attackimpulse", orderAttackImpulse, "fights it, aiming at its impulse drive"},
    {"attackwarp", orderAttackWarp, "fights it, aiming at its warp drive"},
    {"AttackMyTarget", orderWingmanAttack, "that wingman attacks this ship's target"},
    {"avoidship", avoid, "keeps this far from it; none: from nobody"},
    {"avoidship5000", avoidAt<5000>, "keeps 5,000 from it"},
    {"avoidship10000", avoidAt<10000>, "keeps 10,000 from it"},
    {"avoidship20000", avoidAt<20000>, "keeps 20,000 from it"},
    {"AvoidShipDist", +[](RShipAI* agent, double distance) { agent->avoidDistance = distance; },
     "only changes that distance"},
    {"AllButAftGunner", with<orderAllButArcGunning, Shoot::aft>,
     "only shoots, at its target, and not aft"},
    {"AllButForeGunner", with<orderAllButArcGunning, Shoot::fore>, "the same, and not ahead"},
    {"AllButPortGunner", with<orderAllButArcGunning, Shoot::port>, "the same, and not to port"},
    {"AllButStarboardGunner", with<orderAllButArcGunning, Shoot::starboard>,
     "the same, and not to starboard"},
    {"blindlyshoot", orderBlindlyShoot, "only shoots, straight ahead"},
    {"BlowUpNearEnemy", orderBlowUpNear,
     "flies to it and explodes; a large ship burns for ten seconds first"},
    {"boardship", +[](RShipAI* agent, Ship* other) { orderBoard(agent, other, nullptr, 1); },
     "beams marines over, then loiters"},
    {"breakdown", orderBreakdown, "it breaks down for 20 seconds"},
    {"buzzaroundship", orderBuzzAroundShip, "loiters around it"},
    {"buzzaroundpoint", orderBuzzAroundPoint, "loiters around the point"},
    {"buzzAroundCurrentLoc", orderBuzzAroundCurrentLocation, "loiters where it is"},
    {"caoff", orderCollisionAvoidanceOff, "it avoids no collisions"},
    {"caon", orderCollisionAvoidanceOn, "it avoids ships and shots again"},
    {"caofffor", orderIgnoreCollisionsWith, "it doesn't avoid that one ship"},
    {"camerafollow", orderCameraFollow, "the camera follows it"},
    {"camerafollow2", orderCameraFollow2, "the camera follows it at this offset"},
    {"CameraFlyBy", flyBy, "direction (0: ahead), offset, whom to watch"},
    {"CameraPan", orderCameraPan, "first direction (0: ahead), offset, second direction, seconds"},
    {"clearavoidship", +[](RShipAI* agent) { agent->SetAvoidShip(nullptr); },
     "it keeps away from nobody"},
    {"clearcaOffFor", orderClearIgnoreCollisions, "it avoids every ship again"},
    {"cloakatwill", orderCloakAtWill, "its plans decide when to cloak"},
    {"createsquadron", createSquadronOf7,
     "a leader and seven members; pass 0 for none. Only the console orders squadrons"},
    {"coastthenstop", orderCoastThenStop, "coasts a while, then stops"},
    {"CurrentPlan", +[](RShipAI* agent) { printCurrentPlan(agent->ship); },
     "prints its plan to the debug output"},
    {"CrashIntoShip", orderCrashInto, "flies into it"},
    {"CaptureMyTarget", orderWingmanCapture, "that wingman boards this ship's target"},
    {"dumbattack", orderDumbAttack, "sticks to it and shoots"},
    {"deleteWingman", +[](Ship* ship) { shipDetachFromLeader(ship, false); },
     "it leaves its leader, and does nothing until its next order"},
    {"DefendMyTarget", orderWingmanDefend, "that wingman escorts this ship's target"},
    {"DefendShip", orderDefend, "escorts it, and fights who comes near"},
    {"DefendTerrain", orderDefendTerrain,
     "belt or atmosphere, attack within, break off beyond, direction of its post"},
    {"DontFollowEnemyIntoInSystemWarp", orderDontFollowEnemyIntoInSystemWarp,
     "it lets an enemy warp away within the system, but may warp later to where it sees him"},
    {"EmergencyReverse", orderEmergencyReverse, "an emergency reverse; its plan stays"},
    {"EmergencyStop", orderEmergencyStop, "an emergency stop; its plan stays"},
    {"faceandshoot", orderFaceAndShoot, "stops, faces it and shoots, whatever its team"},
    {"FleeEnemies", orderFleeEnemies, "flees from all enemies"},
    {"FleeShip", orderFleeShip, "flees until it is 20,000 away"},
    {"flyindirection", flyInDirection, "direction (0: ahead), speed"},
    {"followandshoot", orderFollowAndShoot, "follows it and shoots"},
    {"follow", orderFollow, "follows it, also into warp"},
    {"flytoShipthenaioff", orderFlyToShipThenAIOff, "flies to it, stops, and switches its AI off"},
    {"FollowEnemyIntoInSystemWarp", orderFollowEnemyIntoInSystemWarp,
     "it follows an enemy's warp within the system"},
    {"fp", orderFollowAtOffset, "keeps this offset from the leader"},
    {"fptlf", inFormation<'t', 'l', 'f'>, "keeps formation: top left fore"},
    {"fptf", inFormation<'t', 'f'>, "keeps formation: top fore"},
    {"fptrf", inFormation<'t', 'r', 'f'>, "keeps formation: top right fore"},
    {"fplf", inFormation<'l', 'f'>, "keeps formation: left fore"},
    {"fprf", inFormation<'r', 'f'>, "keeps formation: right fore"},
    {"fpblf", inFormation<'b', 'l', 'f'>, "keeps formation: bottom left fore"},
    {"fpbf", inFormation<'b', 'f'>, "keeps formation: bottom fore"},
    {"fpbrf", inFormation<'b', 'r', 'f'>, "keeps formation: bottom right fore"},
    {"fptl", inFormation<'t', 'l'>, "keeps formation: top left"},
    {"fpt", inFormation<'t'>, "keeps formation: top"},
    {"fptr", inFormation<'t', 'r'>, "keeps formation: top right"},
    {"fpl", inFormation<'l'>, "keeps formation: left"},
    {"fpr", inFormation<'r'>, "keeps formation: right"},
    {"fpbl", inFormation<'b', 'l'>, "keeps formation: bottom left"},
    {"fpb", inFormation<'b'>, "keeps formation: bottom"},
    {"fpbr", inFormation<'b', 'r'>, "keeps formation: bottom right"},
    {"fptla", inFormation<'t', 'l', 'a'>, "keeps formation: top left aft"},
    {"fpta", inFormation<'t', 'a'>, "keeps formation: top aft"},
    {"fptra", inFormation<'t', 'r', 'a'>, "keeps formation: top right aft"},
    {"fpla", inFormation<'l', 'a'>, "keeps formation: left aft"},
    {"fpra", inFormation<'r', 'a'>, "keeps formation: right aft"},
    {"fpbla", inFormation<'b', 'l', 'a'>, "keeps formation: bottom left aft"},
    {"fpba", inFormation<'b', 'a'>, "keeps formation: bottom aft"},
    {"fpbra", inFormation<'b', 'r', 'a'>, "keeps formation: bottom right aft"},
    {"GetBoardingParty", orderGetBoardingParty,
     "fetches its party from there, if that has wounded"},
    {"goto", orderGoTo, "flies to the point"},
    {"GoAroundEnemiesTo", orderGoToAvoidingEnemies, "the same, around the enemies that it sees"},
    {"GunnerFireAtMyTargetOnly", orderGunnerFireOnTargetOnly, "its gunner shoots at its target"},
    {"GunnerFireAtAnyEnemy", orderGunnerFireAtAnyEnemy, "its gunner shoots at any enemy"},
    {"GunnerCeaseFire", orderGunnerCeaseFire, "its gunner holds fire"},
    {"GunnerWithoutHelmsman", orderGunnerWithoutHelmsman,
     "the helmsman lets go; the gunner does as he was last told, at first nothing"},
    {"GDDSRamAttack", orderGDDSRamAttack, "rams it with its GDDS field up"},
    {"hidebehindplanet", orderHideBehindPlanet,
     "hides from it behind the nearest planet; without one within 200,000 it flies straight on"},
    {"HelmsmanEvasiveManeuvers", orderHelmsmanEvasiveManeuvers, "its helmsman evades"},
    {"HelmsmanFollowTarget", orderHelmsmanFollowTarget, "its helmsman follows its target"},
    {"HelmsmanMaintainCourse", orderHelmsmanMaintainCourse, "its helmsman keeps heading and speed"},
    {"immovable", orderImmovable, "nothing moves it"},
    {"LearnOn", with<orderLearn, true>, "it learns, until the game ends"},
    {"learn", with<orderLearn, true>, "the same"},
    {"LearnOff", with<orderLearn, false>, "it stops learning"},
    {"LaunchFighter", launchAtOwnTarget,
     "bay; 0 attack its target, 1 capture, 2 defend, 3 any enemy, 4 form up"},
    {"LoadDamageMacro", loadDamageMacro, "repair priorities 0 to 3"},
    {"LoadPowerMacro", applyPowerMacro, "power settings 0 to 7"},
    {"LeaveTerrain", orderLeaveTerrain, "flies out of that belt or atmosphere"},
    {"movable", orderMovable, "it can be moved again"},
    {"MoveShipToUnoccupiedSpaceNear", shipMoveToUnoccupiedSpaceNear,
     "jumps to free space near the point"},
    {"off", orderAIOff, "switches its AI off and drops its plan"},
    {"on", orderAIOn, "switches its AI on"},
    {"OrbitShip", orderOrbit, "flies circles around it"},
    {"phonyphysics", orderPhonyPhysics, "is kept, and changes nothing"},
    {"PointShipUsingYXZEulerAngles", shipSetOrientationFromAngles,
     "turns at once: about y, x and z"},
    {"RamAttack", orderRamAttack, "rams it"},
    {"RealPhysics", orderRealPhysics, "is kept, and changes nothing"},
    {"RemainInFormation", orderRemainInFormation,
     "a wingman forms up; another ship keeps this offset from the leader"},
    {"RetrieveFighter", orderRetrieveFighter,
     "calls that bay's fighter home; so does any unknown word with R"},
    {"SaveAIOn", with<orderSaveAI, true>, "is kept, and changes nothing"},
    {"SaveAIOff", with<orderSaveAI, false>, "is kept, and changes nothing"},
    {"SetShipOrientation", shipOrientationFromText,
     "turns at once: the bits of a rotation vector, in hexadecimal"},
    {"SBNew", statBatNew, "makes a statistical battle of this number"},
    {"SBSideA", statBatAddShipToSideA,
     "battle, a ship for its first side, until it warps to another system"},
    {"SBSideB", statBatAddShipToSideB, "battle, a ship for its second side"},
    {"SBStartAI", statBatRunViaAI,
     "its captains fight it out while the player is near; after its end, frees the victors"},
    {"SBStartStat", statBatRunStatistically,
     "statistics settle it while the player is away, and its ships obey no orders"},
    {"sbtd", statBatSetTimeDilation, "battle, how much faster its ships move"},
    {"SearchForCloakedShip", orderSearchForCloakedShip, "searches where it was last seen"},
    {"ShipOrbitShip", shipOrderShipOrbitShip,
     "centre, two angles of the plane, half axes, start angle, period, angle and period of its "
     "spin"},
    {"ShipOrbitAndFaceShip", shipOrderShipOrbitAndFaceShip,
     "the same without a spin, facing the centre"},
    {"shootat", orderShootAt, "only shoots; without a ship, at its target"},
    {"shootphaser1xat",
     +[](RShipAI* agent, Ship* other) {
         orderShootPhaser1x(agent, other, {Shoot::primary, Shoot::fore});
     },
     "one shot of its beams"},
    {"shootphoton1xat",
     +[](RShipAI* agent, Ship* other) {
         orderShootPhoton1x(agent, other, {Shoot::secondary, Shoot::fore});
     },
     "one torpedo"},
    {"shotcaoff", orderShotCollisionAvoidanceOff, "it doesn't dodge shots"},
    {"shotcaon", orderShotCollisionAvoidanceOn, "it dodges shots"},
    {"spinandshoot", orderSpinAndShoot, "target or 0, turn rate"},
    {"spinInPlaceandshoot", orderSpinInPlaceAndShoot, "turn rate"},
    {"SpinAndShootAndBlowUp", orderSpinAndShootAndBlowUp,
     "target or 0, turn rate, distance at which it explodes"},
    {"staycloaked", orderStayCloaked, "cloaks, and stays so"},
    {"stayuncloaked", orderStayUncloaked, "decloaks, and stays so"},
    {"stickto", orderStickTo, "stays close to it, and shoots at it unless it is a friend"},
    {"stopandface", orderStopAndFace, "stops, and keeps facing it"},
    {"stopthenoff", orderStopThenAIOff, "stops, and switches its AI off"},
    {"stop", orderStop, "stops"},
    {"ShieldsDownWhileWaiting", orderShieldsDownWhileWaiting, "it waits with its shields down"},
    {"ShieldsNOTDownWhileWaiting", orderShieldsUpWhileWaiting, "it waits with its shields up"},
    {"tailgunner", orderTailGunner, "as GunnerFireAtAnyEnemy"},
    {"tractorfight1", orderTractorFight1, "fights it without approaching, whatever its team"},
    {"TractorAndPummel", orderTractorAndPummel, "holds it and shoots"},
    {"TractorAndGoToPoint", orderTractorAndGoToPoint, "tows it to the point"},
    {"tractor", orderTractor, "takes it in its tractor beam"},
    {"TractorOff",
     +[](Ship* ship) {
         tractorRelease(ship);
         cageOpenAllOf(ship);
     },
     "lets go, and opens its web"},
    {"uncloak", orderUncloak, "decloaks, unless it has to stay cloaked"},
    {"UnaffectedByGravity", orderUnaffectedByGravity, "bodies don't pull at it"},
    {"UnaffectedByTractoring", orderUnaffectedByTractoring, "tractor beams don't move it"},
    {"waitinorbit", orderWaitInOrbitForEnemyToGetClose, "orbits it until an enemy comes this near"},
    {"wait", orderWaitUntilWithin, "waits until an enemy comes this near"},
    {"WarpingAllowed", with<orderWarpingAllowed, true>, "its plans may warp"},
    {"WarpinDirection", orderWarpInDirection, "its heading when it next arrives in a system"},
    {"WarpingNOTAllowed", with<orderWarpingAllowed, false>, "its plans may not warp"},
    {"WarpToPlanetInAnotherSystem", orderWarpToPlanetInAnotherSystem, "system, body, offset"},
    {"WarpToPlanetInAnotherQSS", orderWarpToPlanetInAnotherQSS,
     "quadrant, sector and system as nine numbers, body, offset"},
    {"WarpToPlanetInSameSystem", orderWarpToPlanetInSameSystem, "body, offset"},
    {"WarpToLocationInAnotherSystem", warpToSystem, "system, point"},
    {"WarpToLocationInAnotherSystemInDirection", orderWarpToLocationInAnotherSystem,
     "system, point, heading on arrival"},
    {"WarpToLocationInAnotherQSS", warpToLocation,
     "quadrant, sector and system as nine numbers, point"},
    {"WarpToLocationInSameSystem", aiWarpToLocationInSameSystem, "warps to the point"},
    {"WarpToShip", orderWarpToShip, "warps to it, in whatever system"},
    {"WingmanRemainInFormation", shipOrderWingmanRemainInFormation, "a wingman forms up"},
    {"WebShip", orderWebShip, "catches it with its web cannon"},
    {"xfollow", orderXFollow, "is held at it, without flying: behind, to the side"},
    {"xsameplace", +[](RShipAI* agent, Ship* other) { orderXFollow(agent, other, 0, 0); },
     "is held in the same place as it"},
    {"xgoto", shipSetPositionAndStop, "jumps to the point"},
    {"xstop", orderXStop, "stops at once"},
    {"xtargeton", orderExclusiveTargetOn, "it shoots at nobody but its target"},
    {"xtargetoff", orderExclusiveTargetOff, "it also shoots at other enemies"},
    {"XPoint", shipPointAxis0Toward, "turns its x axis this way at once"},
    {"YPoint", shipPointAxis1Toward, "the same for its y axis"},
    {"ZPoint", shipPointAxis2Toward, "the same for its nose"},
};

const Word* findWord(std::string_view text) {
    for (const Word& word : words)
        if (textEqualNoCase(word.text, text)) return &word;
    // Any other word with an R recalls a fighter.
    return textStartsNoCase(text, "r") ? findWord("RetrieveFighter") : nullptr;
}

}  // namespace

void processAICommand(const ScriptProgram* program, std::string_view word,
                      std::span<const ScriptValue> arguments) {
    std::copy_n(arguments.begin(), std::min(arguments.size(), buffer->slots.size()),
                buffer->slots.begin());
    if (word.empty()) debugPrint("Command passed to processAICommand has 0 characters!\n");
    CommandReader reader(program, buffer->slots);
    if (const Word* found = findWord(word)) found->act(reader);
}

std::vector<ScriptWordInfo> scriptAICommandWords() {
    std::vector<ScriptWordInfo> list;
    for (const Word& word : words) list.push_back({word.text, word.letters, word.about});
    return list;
}
