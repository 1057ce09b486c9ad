#include "game/shell/console/console.h"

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
#include "game/ai/order/statbattle.h"
#include "game/ai/order/warporders.h"
#include "game/core/debug.h"
#include "game/shell/console/procedures.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/load/defaultcurves.h"
#include "game/ship/ship.h"

#include <numbers>

namespace {

constexpr double usualSpin = std::numbers::pi / 4, usualBlowUpDistance = 1000;

constexpr auto word = aiConsoleWordCommand;

ConsoleCommand withShip(Spellings names, std::string_view agentWord = {}) {
    return aiConsoleShipCommand(std::move(names), agentWord);
}

// "fp" and a position, such as "fptla".
LineIs followInFormation(const ConsoleLine& line) {
    const std::string_view typed = line.commandWord();
    if (!textStartsNoCase(typed, "fp") || !formationOffset(typed.substr(2))) return LineIs::left;
    return withShip({typed})(line);
}

LineIs followRigidly(RShipAI* agent, Ship* other, double behind, double side) {
    if (!other) return LineIs::left;
    orderXFollow(agent, other, behind, side);
    return LineIs::taken;
}

void turn(Ship* ship, std::string_view habit, std::string_view state) {
    if (textEqualNoCase(state, "on")) IssueAICommand(ship, habit, 1);
    if (textEqualNoCase(state, "off")) IssueAICommand(ship, habit, 0);
}

template <auto dump>
void ofTarget(Ship* ship) {
    if (const Ship* target = shipTargetShip(ship)) dump(target);
}

template <auto order>
LineIs nearPlanet(RShipAI* agent) {
    return consoleNearPlanet(agent, order);
}

void flyByTarget(RShipAI* agent, DVector offset) {
    orderCameraFlyBy(agent, shipTargetShip(agent->ship), {}, offset);
}

void panFromAhead(RShipAI* agent, DVector offset, DVector to, double seconds) {
    orderCameraPan(agent, {}, offset, to, seconds);
}

void flyInDirection(Ship* ship, Vector direction, double speed) {
    shipOrderFlyInDirection(ship, direction, float(speed));
}

void spin(RShipAI* agent, Ship* target) { orderSpinAndShoot(agent, target, usualSpin); }

void spinAndBlowUp(RShipAI* agent, Ship* target) {
    orderSpinAndShootAndBlowUp(agent, target, usualSpin, usualBlowUpDistance);
}

LineIs createSquadronOf4(Ship*, Ship* leader, Ship* a, Ship* b, Ship* c, Ship* d) {
    if (!leader || !a) return LineIs::left;
    createSquadron(leader, std::array{a, b, c, d});
    return LineIs::taken;
}

void newBattle(Ship*, int battle) {
    debugPrint("New statistical battle %d to be created\n", battle);
    statBatNew(battle);
}

template <auto start>
void startBattle(Ship*, int battle) {
    PutSidesOnOpposingEnemyJamTeams(battle, 0, 1);
    start(battle);
}

void warpOther(Ship*, Ship* other, std::string system, DVector point) {
    orderWarpToLocationInAnotherSystem(agentForOrder(other), system, point, {});
}

void warpTarget(Ship* ship, std::string system, DVector point, DVector direction) {
    orderWarpToLocationInAnotherSystem(agentForOrder(shipTargetShip(ship)), system, point,
                                       direction);
}

// The order counts: "j 3" sets the team only when there is no target to jump to. A few of the
// words are unknown to the agent, and do nothing.
const ConsoleCommand commands[] = {
    word({"+"}),
    word({"-"}),
    word({"AffectedByGravity", "abg"}),
    word({"AffectedByTractoring", "abt"}),
    word({"AIFollowsEnemiesOutOfSystem", "AIFEOUS"}),
    withShip({"attack"}),
    withShip({"attackInitiallyCloaked", "AIC"}),
    withShip({"attackeng"}),
    withShip({"attackimpulse"}),
    withShip({"attackwarp"}),
    withShip({"AttackMyTarget", "amt"}),
    formatCommand(
        {" avoidshipdist %f ", " asd %f "},
        +[](Ship* ship, double distance) { IssueAICommand(ship, "avoidshipdist", distance); }),
    withShip({"avoidship", "as"}),
    word({"AllButAftGunner", "abag"}),
    withShip({"a"}, "attack"),
    word({"blindlyshoot"}),
    withShip({"BlowUpNearEnemy", "bune"}),
    namedCommand({"BoardingPartiesAttackResources", "bpar"}, consoleBoardAndSabotage),
    withShip({"board"}),
    word({"breakdown", "bd"}),
    formatCommand(
        {" buzzaroundpoint %f %f %f ", " bap %f %f %f "},
        +[](Ship* ship, Vector at) { IssueAICommand(ship, "buzzaroundpoint", at); }),
    withShip({"buzzaroundship", "bas"}),
    withShip({"caofffor"}),
    formatCommand({" camerafollow2 %f %f %f ", " cf2 %f %f %f "}, consoleCameraFollow),
    withShip({"CaptureMyTarget", "CMT"}),
    formatCommand({" cameraflyby %f %f %f ", " cfb %f %f %f "}, flyByTarget),
    formatCommand(
        {" camerapan %f %f %f %f %f %f %f %f %f %f", " cpan %f %f %f %f %f %f %f %f %f %f"},
        orderCameraPan),
    formatCommand({" camerapan %f %f %f %f %f %f %f", " cpan %f %f %f %f %f %f %f"}, panFromAhead),
    withShip({"camerafollow", "cf"}),
    word({"clearavoidship"}),
    word({"clearcaOffFor"}),
    word({"caoff"}),
    word({"caon"}),
    word({"cloak"}),
    word({"cloakatwill"}),
    namedCommand({"CloakFlyToSideDecloakUnloadHeavies", "cftsduh"}, consoleCloakedSideAttack),
    formatCommand({" createsquadron %d %d %d %d %d ", " createsquadron %d %d %d %d ",
                   " createsquadron %d %d %d ", " createsquadron %d %d "},
                  createSquadronOf4),
    word({"coastthenstop", "cts"}),
    word({"CurrentPlanMyTarget", "cpmt", "c"}),
    word({"CurrentPlan", "cp"}),
    withShip({"CrashIntoShip", "cis"}),
    withShip({"crew"}),
    withShip({"DefendMyTarget", "DMT"}),
    withShip({"DefendShip", "DS"}),
    formatCommand({" dt %s %f %f %f %f %f"}, consoleDefendTerrain),
    word({"DeleteWingman", "dw"}),
    namedCommand({"Direction", "dir"}, consolePrintDirection),
    withShip({"disable"}),
    namedCommand({"DiveAtTargetShipNearPlanet", "datnp"}, nearPlanet<orderDiveAtNearPlanet>),
    withShip({"dumbattack", "da"}),
    namedCommand({"DumpResourceTreeCharge", "dc"}, shipDumpResourceTreeCharge),
    namedCommand({"DumpResourceTreeChargeMyTarget", "dcmt"}, ofTarget<shipDumpResourceTreeCharge>),
    namedCommand({"DumpResourceTreePowerUsage", "drtpu", "dp"}, shipDumpResourceTreePowerUsage),
    namedCommand({"DumpResourceTreePowerUsageMyTarget", "drtpumt", "dpmt"},
                 ofTarget<shipDumpResourceTreePowerUsage>),
    namedCommand({"DumpResourceTreeDamageInfo", "drtdi", "dd"}, shipDumpResourceTreeDamageInfo),
    namedCommand({"DumpResourceTreeDamageInfoMyTarget", "drtdimt", "ddmt"},
                 ofTarget<shipDumpResourceTreeDamageInfo>),
    namedCommand({"DumpResourceTreeResourceParams", "drtrp", "drp"},
                 shipDumpResourceTreeResourceParams),
    word({"ereverse"}),
    word({"estop"}),
    withShip({"enemy", "e"}),
    withShip({"faceandfollow", "faf"}),
    withShip({"faceandshoot", "fas"}),
    withShip({"fleeShip"}),
    withShip({"FlyToShipThenAIOff", "FTSTAIO"}),
    word({"flee"}),
    formatCommand({" flyindirection %f %f %f %f ", " fid %f %f %f %f "}, flyInDirection),
    withShip({"followandshoot"}),
    withShip({"follow", "f"}),
    followInFormation,
    word({"AllButForeGunner", "abfg"}),
    namedCommand({"FlyAwayFromTargetShipNearPlanet", "faftnp"}, nearPlanet<orderFlyAwayNearPlanet>),
    namedCommand({"FlyAwayFromTargetShip", "faft"}, consoleFlyAway),
    withShip({"GDDSRamAttack", "GRA"}),
    withShip({"GetBoardingParty", "GBP"}),
    namedCommand({"GetVel", "gv"}, consolePrintVelocity),
    formatCommand(
        {" goto %f %f %f "}, +[](Ship* ship, DVector to) { IssueAICommand(ship, "goto", to); }),
    formatCommand(
        {" goaroundenemiesto %f %f %f ", " gaeto %f %f %f "},
        +[](Ship* ship, DVector to) { IssueAICommand(ship, "goaroundenemiesto", to); }),
    word({"GunnerFireAtMyTargetOnly", "GFAMTO"}),
    word({"GunnerFireAtAnyEnemy", "GFAAE"}),
    word({"GunnerCeaseFire", "GCF"}),
    word({"GunnerWithoutHelmsman", "GWOH"}),
    withShip({"hidebehindplanet", "hbp"}),
    word({"HelmsmanEvasiveManeuvers", "hem"}),
    word({"HelmsmanFollowTarget", "hft"}),
    word({"HelmsmanMaintainCourse", "hmc"}),
    word({"HelmsmanOrbitTarget", "hot"}),
    word({"immovable"}),
    namedCommand({"JumpToNearestAsteroid", "jtna"}, consoleJumpToAsteroid),
    namedCommand({"JumpToShip", "jts", "j"}, consoleTakeOverTarget),
    word({"JamTeam", "jt"}),
    word({"JamTeamMyTarget", "jtmt"}),
    consoleMakeTeamsEnemies,
    consoleMakeTeamsFriends,
    namedCommand({"JumpToSubTarget", "jtst"}, consoleJumpToSubtarget),
    formatCommand(
        {" learn %s "}, +[](Ship* ship, std::string_view state) { turn(ship, "learn", state); }),
    namedCommand(
        {"learn", "l"}, +[](Ship* ship) { turn(ship, "learn", "on"); }),
    formatCommand({" lf %d %d %d ", " lf %d %d %s "}, orderLaunchFighter),
    formatCommand({" lt %s "}, consoleLeaveTerrain),
    namedCommand({"GetLoc", "loc"}, consolePrintLocation),
    formatCommand({" liab %s "}, consoleLoiterInBelt),
    namedCommand({"LookForEnemyNearPlanet", "lfenp"}, consoleLookNearPlanet),
    withShip({"MakeWingmanOfMine", "mwom"}),
    formatCommand({" MoveShipToUnoccupiedSpaceNear %f %f %f ", " mstusn %f %f %f "},
                  shipMoveToUnoccupiedSpaceNear),
    word({"movable"}),
    formatCommand({" nodeusage %s "}, consoleNodeUsage),
    word({"off"}),
    word({"on"}),
    withShip({"orbitship"}),
    word({"phonyphysics", "pp"}),
    withShip({"PolarRetreat", "pr"}),
    word({"AllButPortGunner", "abpg"}),
    formatCommand({" ps %f %f %f "}, shipSetOrientationFromAngles),
    namedCommand({"radius", "rad"}, consolePrintRadius),
    namedCommand({"ShipNumber", "#"}, consolePrintNumber),
    withShip({"ramattack", "ra"}),
    word({"realphysics", "rp"}),
    formatCommand({" lf %d "}, orderRetrieveFighter),
    formatCommand({" rif %d %f %f %f ", " rif %s %f %f %f "}, orderRemainInFormation),
    formatCommand(
        {" save %s "}, +[](Ship* ship, std::string_view state) { turn(ship, "save", state); }),
    namedCommand(
        {"save"}, +[](Ship* ship) { turn(ship, "save", "on"); }),
    formatCommand({" sbnew %d "}, newBattle),
    formatCommand(
        {" sbsidea %d "}, +[](Ship* ship, int battle) { statBatAddShipToSideA(battle, ship); }),
    formatCommand(
        {" sbsideb %d "}, +[](Ship* ship, int battle) { statBatAddShipToSideB(battle, ship); }),
    formatCommand({" sbstartai %d "}, startBattle<statBatRunViaAI>),
    formatCommand({" sbstartstat %d "}, startBattle<statBatRunStatistically>),
    formatCommand(
        {" sbtd %d %f "},
        +[](Ship*, int battle, double factor) { statBatSetTimeDilation(battle, factor); }),
    namedCommand({"SetupWarpCollision", "swc"}, consoleWarpCollision, "%f"),
    formatCommand({" SetJamTeam %d ", " j %d ", " sjt %d "}, shipSetTeam),
    namedCommand(
        {"SaveOrientation", "so"},
        +[](Ship* ship) { shipOrientationFromText(ship, shipOrientationToText(ship)); }),
    withShip({"SearchForCloakedShip", "SFCS"}),
    word({"ShieldsDownWhileWaiting", "SDWW"}),
    word({"ShieldsNOTDownWhileWaiting", "SNDWW"}),
    withShip({"ShipOrbitShip"}),
    word({"ShipOrbitAndFaceShip", "SOAFS"}),
    withShip({"shootat"}),
    withShip({"shootphaser1xat"}),
    withShip({"shootphoton1xat"}),
    word({"shotcaoff"}),
    word({"shotcaon"}),
    formatCommand({" sasabu %d %f %f ", " sasabu %s %f %f "}, orderSpinAndShootAndBlowUp),
    formatCommand({" sasabu %d ", " sasabu %s "}, spinAndBlowUp),
    formatCommand({" sas %d %f ", " sas %s %f "}, orderSpinAndShoot),
    formatCommand({" sas %d ", " sas %s "}, spin),
    formatCommand({" sipas %f "}, orderSpinInPlaceAndShoot),
    formatCommand({" sm %d", " StatusMessage %d"}, consoleStatusMessage),
    word({"staycloaked"}),
    word({"stayuncloaked"}),
    withShip({"stickto"}),
    namedCommand({"StickToTargetShipNearPlanet", "sttnp"}, nearPlanet<orderStickToNearPlanet>),
    withShip({"stopandface", "saf"}),
    word({"AllButStarboardGunner", "absg"}),
    word({"stopthenoff", "sto"}),
    word({"stop"}),
    aiConsoleSquadronCommand("stopsquadron"),
    word({"tailgunner"}),
    withShip({"tf1"}, "tractorfight1"),
    withShip({"TractorAndPummel", "TAP"}),
    formatCommand({" tagtp %d %f %f %f ", " tagtp %s %f %f %f "}, orderTractorAndGoToPoint),
    withShip({"tractor"}),
    formatCommand(
        {" tractor %s "},
        +[](Ship* ship, std::string_view state) { IssueAICommand(ship, "tractor", state); }),
    withShip({"transport"}),
    word({"UnaffectedByGravity", "ubg"}),
    word({"UnaffectedByTractoring", "ubt"}),
    word({"uncloak"}),
    withShip({"waitinorbit"}),
    withShip({"waitafar"}),
    word({"waitafar"}),
    withShip({"wait"}),
    word({"wait"}),
    formatCommand({" vel %f %f %f "}, shipSetVelocityAIOff),
    formatCommand({" warpinDirection %f %f %f ", " wd %f %f %f "}, orderWarpInDirection),
    formatCommand(
        {" wtpias %s %d "}, +[](RShipAI* agent, std::string system,
                                int planet) { orderWarpToPlanetInSystem(agent, system, planet); }),
    formatCommand({" wtpiss %d "}, WarpToPlanetInSameSystem),
    formatCommand({" wtlias %d %s %f %f %f "}, warpOther),
    formatCommand(
        {" wtlias %s %f %f %f "}, +[](Ship* ship, std::string system,
                                      DVector point) { warpOther(ship, ship, system, point); }),
    formatCommand({" wtlias t %s %f %f %f %f %f %f"}, warpTarget),
    formatCommand({" wtliss %f %f %f "}, aiWarpToLocationInSameSystem),
    formatCommand(
        {" wts %d ", " wts %s "},
        +[](Ship* ship, Ship* other) { return takenWith(orderWarpToShip(ship, other)); }),
    namedCommand({"wttiss", "WarpToTargetInSameSystem"}, orderWarpToDistanceFrom),
    word({"warp"}),
    withShip({"web"}),
    formatCommand({" xfollow %d %f %f ", " xfollow %s %f %f ", " xf %d %f %f ", " xf %s %f %f "},
                  followRigidly),
    withShip({"xfollow", "xf"}),
    withShip({"xsameplace", "xsp"}),
    namedCommand({"WhatsInReactor", "wir"}, consolePrintReactor),
    formatCommand({" xgoto %f %f %f ", " xg %f %f %f "}, shipSetPositionAndStop),
    formatCommand({" xrgoto %f %f %f ", " xrg %f %f %f "}, consoleJumpBy),
    formatCommand({" xpoint %f %f %f ", " xp %f %f %f "}, shipPointAxis0Toward),
    formatCommand({" ypoint %f %f %f ", " yp %f %f %f "}, shipPointAxis1Toward),
    formatCommand({" zpoint %f %f %f ", " zp %f %f %f "}, shipPointAxis2Toward),
    formatCommand({" zp %s "}, consolePointAt),
    word({"xstop"}),
    word({"xtargetoff"}),
    word({"xtargeton"}),
};

}  // namespace

bool AICommandConsole(Ship* ship, std::string_view line) {
    if (!agentForOrder(ship)) return false;
    for (const ConsoleCommand& command : commands)
        if (const LineIs outcome = command({ship, line}); outcome != LineIs::left)
            return outcome == LineIs::taken;
    return false;
}

bool aiConsoleCommand(std::string_view line) { return AICommandConsole(shipGetPlayer(), line); }
