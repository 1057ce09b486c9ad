// The words by which scripts give orders.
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
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/wingmen.h"

namespace {

// The parameters of its action say what a word reads. When the first is a ship or its agent, that
// is who gets the order, and without one nothing happens.
struct Word {
    template <class Result, class... Parameters>
    Word(std::string_view word, Result (*action)(Parameters...))
        : text(word),
          letters((std::string() + ... + CommandReader::letters(std::decay_t<Parameters>{}))),
          act([action](CommandReader& reader) {
              std::tuple<std::decay_t<Parameters>...> arguments;
              std::apply([&](auto&... each) { (reader.read(each), ...); }, arguments);
              if constexpr (std::is_pointer_v<std::tuple_element_t<0, decltype(arguments)>>)
                  if (!std::get<0>(arguments)) return;
              std::apply(action, arguments);
          }) {}

    std::string_view text;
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
    {"attack", orderAttack},
    {"AttackInitiallyCloaked", orderAttackInitiallyCloaked},
    {"AffectedByGravity", orderAffectedByGravity},
    {"AffectedByTractoring", orderAffectedByTractoring},
    {"addWingman", addWingman},
    {"AIFollowsEnemiesOutOfSystem", with<orderFollowEnemiesOutOfSystem, true>},
    {"AIDoesNotFollowEnemiesOutOfSystem", with<orderFollowEnemiesOutOfSystem, false>},
    {"attackeng", orderAttackEngineering},
    {"attackimpulse", orderAttackImpulse},
    {"attackwarp", orderAttackWarp},
    {"AttackMyTarget", orderWingmanAttack},
    {"avoidship", avoid},
    {"avoidship5000", avoidAt<5000>},
    {"avoidship10000", avoidAt<10000>},
    {"avoidship20000", avoidAt<20000>},
    {"AvoidShipDist", +[](RShipAI* agent, double distance) { agent->avoidDistance = distance; }},
    {"AllButAftGunner", with<orderAllButArcGunning, Shoot::aft>},
    {"AllButForeGunner", with<orderAllButArcGunning, Shoot::fore>},
    {"AllButPortGunner", with<orderAllButArcGunning, Shoot::port>},
    {"AllButStarboardGunner", with<orderAllButArcGunning, Shoot::starboard>},
    {"blindlyshoot", orderBlindlyShoot},
    {"BlowUpNearEnemy", orderBlowUpNear},
    {"boardship", +[](RShipAI* agent, Ship* other) { orderBoard(agent, other, nullptr, 1); }},
    {"breakdown", orderBreakdown},
    {"buzzaroundship", orderBuzzAroundShip},
    {"buzzaroundpoint", orderBuzzAroundPoint},
    {"buzzAroundCurrentLoc", orderBuzzAroundCurrentLocation},
    {"caoff", orderCollisionAvoidanceOff},
    {"caon", orderCollisionAvoidanceOn},
    {"caofffor", orderIgnoreCollisionsWith},
    {"camerafollow", orderCameraFollow},
    {"camerafollow2", orderCameraFollow2},
    {"CameraFlyBy", flyBy},
    {"CameraPan", orderCameraPan},
    {"clearavoidship", +[](RShipAI* agent) { agent->SetAvoidShip(nullptr); }},
    {"clearcaOffFor", orderClearIgnoreCollisions},
    {"cloakatwill", orderCloakAtWill},
    {"createsquadron", createSquadronOf7},
    {"coastthenstop", orderCoastThenStop},
    {"CurrentPlan", +[](RShipAI* agent) { printCurrentPlan(agent->ship); }},
    {"CrashIntoShip", orderCrashInto},
    {"CaptureMyTarget", orderWingmanCapture},
    {"dumbattack", orderDumbAttack},
    {"deleteWingman", +[](Ship* ship) { shipDetachFromLeader(ship, false); }},
    {"DefendMyTarget", orderWingmanDefend},
    {"DefendShip", orderDefend},
    {"DefendTerrain", orderDefendTerrain},
    {"DontFollowEnemyIntoInSystemWarp", orderDontFollowEnemyIntoInSystemWarp},
    {"EmergencyReverse", orderEmergencyReverse},
    {"EmergencyStop", orderEmergencyStop},
    {"faceandshoot", orderFaceAndShoot},
    {"FleeEnemies", orderFleeEnemies},
    {"FleeShip", orderFleeShip},
    {"flyindirection", flyInDirection},
    {"followandshoot", orderFollowAndShoot},
    {"follow", orderFollow},
    {"flytoShipthenaioff", orderFlyToShipThenAIOff},
    {"FollowEnemyIntoInSystemWarp", orderFollowEnemyIntoInSystemWarp},
    {"fp", orderFollowAtOffset},
    {"fptlf", inFormation<'t', 'l', 'f'>},
    {"fptf", inFormation<'t', 'f'>},
    {"fptrf", inFormation<'t', 'r', 'f'>},
    {"fplf", inFormation<'l', 'f'>},
    {"fprf", inFormation<'r', 'f'>},
    {"fpblf", inFormation<'b', 'l', 'f'>},
    {"fpbf", inFormation<'b', 'f'>},
    {"fpbrf", inFormation<'b', 'r', 'f'>},
    {"fptl", inFormation<'t', 'l'>},
    {"fpt", inFormation<'t'>},
    {"fptr", inFormation<'t', 'r'>},
    {"fpl", inFormation<'l'>},
    {"fpr", inFormation<'r'>},
    {"fpbl", inFormation<'b', 'l'>},
    {"fpb", inFormation<'b'>},
    {"fpbr", inFormation<'b', 'r'>},
    {"fptla", inFormation<'t', 'l', 'a'>},
    {"fpta", inFormation<'t', 'a'>},
    {"fptra", inFormation<'t', 'r', 'a'>},
    {"fpla", inFormation<'l', 'a'>},
    {"fpra", inFormation<'r', 'a'>},
    {"fpbla", inFormation<'b', 'l', 'a'>},
    {"fpba", inFormation<'b', 'a'>},
    {"fpbra", inFormation<'b', 'r', 'a'>},
    {"GetBoardingParty", orderGetBoardingParty},
    {"goto", orderGoTo},
    {"GoAroundEnemiesTo", orderGoToAvoidingEnemies},
    {"GunnerFireAtMyTargetOnly", orderGunnerFireOnTargetOnly},
    {"GunnerFireAtAnyEnemy", orderGunnerFireAtAnyEnemy},
    {"GunnerCeaseFire", orderGunnerCeaseFire},
    {"GunnerWithoutHelmsman", orderGunnerWithoutHelmsman},
    {"GDDSRamAttack", orderGDDSRamAttack},
    {"hidebehindplanet", orderHideBehindPlanet},
    {"HelmsmanEvasiveManeuvers", orderHelmsmanEvasiveManeuvers},
    {"HelmsmanFollowTarget", orderHelmsmanFollowTarget},
    {"HelmsmanMaintainCourse", orderHelmsmanMaintainCourse},
    {"immovable", orderImmovable},
    {"LearnOn", with<orderLearn, true>},
    {"learn", with<orderLearn, true>},
    {"LearnOff", with<orderLearn, false>},
    {"LaunchFighter", launchAtOwnTarget},
    {"LoadDamageMacro", loadDamageMacro},
    {"LoadPowerMacro", applyPowerMacro},
    {"LeaveTerrain", orderLeaveTerrain},
    {"movable", orderMovable},
    {"MoveShipToUnoccupiedSpaceNear", shipMoveToUnoccupiedSpaceNear},
    {"off", orderAIOff},
    {"on", orderAIOn},
    {"OrbitShip", orderOrbit},
    {"phonyphysics", orderPhonyPhysics},
    {"PointShipUsingYXZEulerAngles", shipSetOrientationFromAngles},
    {"RamAttack", orderRamAttack},
    {"RealPhysics", orderRealPhysics},
    {"RemainInFormation", orderRemainInFormation},
    {"RetrieveFighter", orderRetrieveFighter},
    {"SaveAIOn", with<orderSaveAI, true>},
    {"SaveAIOff", with<orderSaveAI, false>},
    {"SetShipOrientation", shipOrientationFromText},
    {"SBNew", statBatNew},
    {"SBSideA", statBatAddShipToSideA},
    {"SBSideB", statBatAddShipToSideB},
    {"SBStartAI", statBatRunViaAI},
    {"SBStartStat", statBatRunStatistically},
    {"sbtd", statBatSetTimeDilation},
    {"SearchForCloakedShip", orderSearchForCloakedShip},
    {"ShipOrbitShip", shipOrderShipOrbitShip},
    {"ShipOrbitAndFaceShip", shipOrderShipOrbitAndFaceShip},
    {"shootat", orderShootAt},
    {"shootphaser1xat",
     +[](RShipAI* agent, Ship* other) {
         orderShootPhaser1x(agent, other, {Shoot::primary, Shoot::fore});
     }},
    {"shootphoton1xat",
     +[](RShipAI* agent, Ship* other) {
         orderShootPhoton1x(agent, other, {Shoot::secondary, Shoot::fore});
     }},
    {"shotcaoff", orderShotCollisionAvoidanceOff},
    {"shotcaon", orderShotCollisionAvoidanceOn},
    {"spinandshoot", orderSpinAndShoot},
    {"spinInPlaceandshoot", orderSpinInPlaceAndShoot},
    {"SpinAndShootAndBlowUp", orderSpinAndShootAndBlowUp},
    {"staycloaked", orderStayCloaked},
    {"stayuncloaked", orderStayUncloaked},
    {"stickto", orderStickTo},
    {"stopandface", orderStopAndFace},
    {"stopthenoff", orderStopThenAIOff},
    {"stop", orderStop},
    {"ShieldsDownWhileWaiting", orderShieldsDownWhileWaiting},
    {"ShieldsNOTDownWhileWaiting", orderShieldsUpWhileWaiting},
    {"tailgunner", orderTailGunner},
    {"tractorfight1", orderTractorFight1},
    {"TractorAndPummel", orderTractorAndPummel},
    {"TractorAndGoToPoint", orderTractorAndGoToPoint},
    {"tractor", orderTractor},
    {"TractorOff", tractorRelease},
    {"uncloak", orderUncloak},
    {"UnaffectedByGravity", orderUnaffectedByGravity},
    {"UnaffectedByTractoring", orderUnaffectedByTractoring},
    {"waitinorbit", orderWaitInOrbitForEnemyToGetClose},
    {"wait", orderWaitUntilWithin},
    {"WarpingAllowed", with<orderWarpingAllowed, true>},
    {"WarpinDirection", orderWarpInDirection},
    {"WarpingNOTAllowed", with<orderWarpingAllowed, false>},
    {"WarpToPlanetInAnotherSystem", orderWarpToPlanetInAnotherSystem},
    {"WarpToPlanetInAnotherQSS", orderWarpToPlanetInAnotherQSS},
    {"WarpToPlanetInSameSystem", orderWarpToPlanetInSameSystem},
    {"WarpToLocationInAnotherSystem", warpToSystem},
    {"WarpToLocationInAnotherSystemInDirection", orderWarpToLocationInAnotherSystem},
    {"WarpToLocationInAnotherQSS", warpToLocation},
    {"WarpToLocationInSameSystem", aiWarpToLocationInSameSystem},
    {"WarpToShip", orderWarpToShip},
    {"WingmanRemainInFormation", shipOrderWingmanRemainInFormation},
    {"WebShip", orderWebShip},
    {"xfollow", orderXFollow},
    {"xsameplace", +[](RShipAI* agent, Ship* other) { orderXFollow(agent, other, 0, 0); }},
    {"xgoto", shipSetPositionAndStop},
    {"xstop", orderXStop},
    {"xtargeton", orderExclusiveTargetOn},
    {"xtargetoff", orderExclusiveTargetOff},
    {"XPoint", shipPointAxis0Toward},
    {"YPoint", shipPointAxis1Toward},
    {"ZPoint", shipPointAxis2Toward},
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
    for (const Word& word : words) list.push_back({word.text, word.letters});
    return list;
}
