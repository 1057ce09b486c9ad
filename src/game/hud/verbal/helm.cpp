#include "game/hud/verbal/helm.h"

#include "base/random.h"
#include "base/text.h"
#include "game/ai/combat/evaluation.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/warporders.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/navobjectives.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/scan.h"
#include "game/station/space/helm.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>
#include <cmath>

namespace {

// --- Warp ---------------------------------------------------------------------------------------

constexpr float shortestWarp = 100000;
constexpr int failureReportMs = 3000;
constexpr VerbalClip warpAnswer = "vhelm01";
constexpr const char *tooFast = "Our warp drive isn't good for that.",
                     *alreadyHere = "We are there already.";

void powerWarpDrive(Ship& ship, int factor) {
    const double power = shipWarpPowerFor(&ship, static_cast<float>(factor));
    if (resourceGetReceivedPower(ship.warp) < power) {
        resourceTurnOn(ship.warp);
        resourceSetPowerRequest(ship.warp, power);
    }
    shipSetWarpSpeed(&ship, static_cast<float>(factor));
}

// A copy: switching the drive on runs scripts, which may change the objectives.
std::optional<NavObjective> prepareWarp(Ship& ship, const NavObjective* listed, int factor) {
    shipSetPriorityResource(&ship, ship.warp);
    if (!listed || !ship.warp) return {};
    const NavObjective objective = *listed;
    powerWarpDrive(ship, factor);
    return shipIsValid(&ship) ? std::optional(objective) : std::nullopt;
}

VerbalClip verbalWarpToSystem(Ship& ship, int index, int factor) {
    debugPrint("We want to go to index %d, at factor %d\n", index, factor);
    const auto objective = prepareWarp(ship, navGetSystemObjective(&ship, index), factor);
    if (!objective) return {};
    const std::optional<Location> location = spaceGetPositionByName(objective->positionName);
    if (!location) return {};
    verbalCheckWarpDrive(&ship);
    helmWarpToLocation(&ship, systemRecordAt(*location), *location);
    return warpAnswer;
}

VerbalClip verbalWarpInSystem(Ship& ship, int index) {
    debugPrint("We want to go to index %d, at factor %d\n", index, 1);
    const auto objective = prepareWarp(ship, navGetInSystemObjective(&ship, index), 1);
    if (!objective) return {};
    verbalCheckWarpDrive(&ship);
    if (objective->kind == NavObjectiveKind::point)
        shipWarpToLocationInSameSystem(&ship, objective->point);
    else if (const int body = systemFindBodyIndex(objective->positionName, objective->displayName);
             body >= 0)
        WarpToPlanetInSameSystem(&ship, body);
    return warpAnswer;
}

VerbalClip verbalWarpToTarget(Ship& ship) {
    if (!ship.warp || !shipTargetShip(&ship)) return {};
    shipSetPriorityResource(&ship, ship.warp);
    powerWarpDrive(ship, 1);
    if (!shipIsValid(&ship)) return {};
    verbalCheckWarpDrive(&ship);
    shipLockTarget(&ship);
    orderWarpToDistanceFrom(&ship);
    return warpAnswer;
}

// The highest factor for which the drive has the power already is marked.
VerbalMenu verbalBuildWarpFactorMenu(Ship& ship, int index) {
    const double highest = resourceOutputForPower(ship.warp, resourceGetPowerHigh(ship.warp));
    VerbalMenu menu;
    int factor = 0, powered = 0;
    for (const char* const text : {"Warp 1", "Warp 2", "Warp 3", "Warp 4", "Warp 5", "Warp 6",
                                   "Warp 7", "Warp 8", "Warp 9"}) {
        const bool possible = ++factor <= highest;
        const auto go = [=](Ship& own) { return verbalWarpToSystem(own, index, factor); };
        menu.push_back(order(text, go).when(possible).orTell(tooFast));
        if (possible &&
            resourcePowerForOutput(ship.warp, factor) <= resourceGetReceivedPower(ship.warp))
            powered = factor;
    }
    if (powered > 0) menu[static_cast<size_t>(powered - 1)].current = true;
    return menu;
}

VerbalMenu verbalBuildWarpOutMenu(Ship& ship) {
    const StarSystem* const here = systemRecordAt(ship.location);
    VerbalMenu menu;
    for (const std::string& name : navListSystemObjectives(&ship)) {
        if (menu.size() == verbalMenuSize) break;
        const auto factors = [index = static_cast<int>(menu.size())](Ship& own) {
            return verbalBuildWarpFactorMenu(own, index);
        };
        menu.push_back(submenu("", factors)
                           .named(name)
                           .when(!here || !textEqualNoCase(name, here->name))
                           .orTell(alreadyHere));
    }
    return menu;
}

// The drive would overshoot it, and turn the ship away from what it came for.
bool isHere(const Ship& ship, const NavObjective& place) {
    constexpr float near = 50000;
    return place.kind == NavObjectiveKind::point &&
           vectorLength(place.point - ship.object->position) < near;
}

VerbalMenu verbalBuildWarpInMenu(Ship& ship) {
    VerbalMenu menu;
    for (const std::string& name : navListInSystemObjectives(&ship)) {
        if (menu.size() == verbalMenuSize) break;
        const int index = static_cast<int>(menu.size());
        const NavObjective* const place = navGetInSystemObjective(&ship, index);
        const auto go = [index](Ship& own) { return verbalWarpInSystem(own, index); };
        menu.push_back(
            order("", go).named(name).when(!place || !isHere(ship, *place)).orTell(alreadyHere));
    }
    return menu;
}

// --- Impulse ------------------------------------------------------------------------------------

constexpr float reversePercent = -25;

// The drive keeps its power, or nobody could fly faster after a slow order. Where it comes first,
// that is what it gets now: for all that it has asked for, the shields would go down. A drive that
// is too damaged for any speed gets what it needs to work, or it would stay dark once it is mended.
void commandSpeed(Ship& ship, float speed) {
    if (!ship.impulse) return;
    verbalEndStandingOrder(ship);
    const double power = shipImpulsePowerForSpeed(&ship, std::abs(speed));
    const double kept = ship.priorityResource == ship.impulse
                            ? resourceGetReceivedPower(ship.impulse)
                            : resourceGetPowerRequest(ship.impulse);
    resourceTurnOn(ship.impulse);
    const double least = resourceGetPowerLow(ship.impulse);
    resourceSetPowerRequest(ship.impulse, std::max({power, kept, least}));
    ship.velocity.z = speed;
}

void verbalSetImpulse(Ship& ship, float percent) {
    if (percent == 0)
        verbalCallOffWarp(ship);
    else
        shipSetPriorityResource(&ship, ship.impulse);
    commandSpeed(ship, percent * ship.MaxVelocity / 100);
}

VerbalClip verbalMatchTargetSpeed(Ship& ship) {
    constexpr float clearlySeen = 0.1f;
    const Ship* const target = shipTargetShip(&ship);
    if (!target) return {};
    shipSetPriorityResource(&ship, ship.impulse);
    float speed = target->speed;
    if (const float doubt = clearlySeen - shipDetectionLevel(&ship, target); doubt > 0)
        speed += (randFloat(doubt) - doubt / 2) * target->MaxVelocity;
    commandSpeed(ship, std::min(speed, ship.MaxVelocity));
    return "vhelm09";
}

VerbalMenu verbalBuildImpulseMenu(Ship& ship) {
    struct Speed {
        const char* text;
        float percent;
        VerbalClip answer;
        double markedAbove;
    };
    constexpr Speed speeds[] = {
        {"Full Impulse", 100, "vhelm02", 0.87},
        {"3/4 Impulse", 75, "vhelm03", 0.62},
        {"1/2 Impulse", 50, "vhelm04", 0.37},
        {"1/4 Impulse", 25, "vhelm05", 0.12},
        {"All Stop", 0, "vhelm06", -0.12},
        {"Reverse 1/4 Impulse", reversePercent, "vhelm07", -HUGE_VAL},
    };
    const double share = ship.MaxVelocity != 0 ? ship.velocity.z / ship.MaxVelocity : 0;
    VerbalMenu menu;
    bool toMark = true;
    for (const Speed& speed : speeds) {
        const auto set = [speed](Ship& own) {
            verbalSetImpulse(own, speed.percent);
            return speed.answer;
        };
        menu.push_back(order(speed.text, set)
                           .marked(share > speed.markedAbove && std::exchange(toMark, false)));
    }
    menu.push_back(order("Match Speed With Target", verbalMatchTargetSpeed)
                       .when(shipTargetShip(&ship))
                       .orTell(verbalNoTarget));
    return menu;
}

// --- Maneuvers ----------------------------------------------------------------------------------

// Otherwise a helmsman in pursuit, or on his way into a warp, would go on at once.
void emergencyManeuver(Ship& ship, const char* command) {
    verbalCallOffWarp(ship);
    verbalEndStandingOrder(ship);
    IssueAICommand(&ship, command);
}

void emergencyStop(Ship* ship) { emergencyManeuver(*ship, "EStop"); }

// It turns a speed round, and of a ship at rest there is none.
bool hasSpeedToTurn(const Ship& ship) { return ship.speed >= 1; }

void emergencyReverse(Ship* ship) {
    if (!hasSpeedToTurn(*ship)) return verbalSetImpulse(*ship, reversePercent);
    emergencyManeuver(*ship, "EReverse");
}

constexpr const char* noImpulse = "We have no impulse drive.";

VerbalMenu emergencyMenu(Ship& own) {
    const auto item = [](const char* text, void (*start)(Ship*), VerbalClip answer) {
        return order(text, [=](Ship& ship) {
            start(&ship);
            return answer;
        });
    };
    return {item("Full Turn", shipStartEmergencyTurn, "vhelm10"),
            item("Full Stop", emergencyStop, "vhelm11"),
            item("Full Reverse", emergencyReverse, "vhelm12")
                .when(hasSpeedToTurn(own) || verbalIsUsable(own.impulse))
                .orTell(noImpulse)};
}

// While the player flies the ship himself, it is only noted.
VerbalClip verbalSetCourseMode(Ship& ship, int mode) {
    ship.maneuverMode = static_cast<ManeuverMode>(mode);
    if (!ship.flags2.has(ShipState2::gunnery))
        return refuse("You have the helm, Captain. I take it while you are at the guns: 7 9.",
                      "nhelm00");
    verbalKeepCourse(&ship);
    constexpr VerbalClip answers[] = {"vhelm13", "vhelm14", "vhelm15", ""};
    return answers[mode];
}

VerbalMenu verbalBuildCourseMenu(Ship& ship) {
    return choices({"Evasive Maeuvers", "Pursue Target", "Maintain Course", "Orbit Target"},
                   static_cast<int>(ship.maneuverMode), verbalSetCourseMode);
}

constexpr const char* noDrive = "We have no warp drive.";

// The menus list what the mission names. The helm's chart has everything.
VerbalOrder tellNoDestination(const char* noneIsNamed) {
    return [=](Ship& ship) { return refuse(verbalIsUsable(ship.warp) ? noneIsNamed : noDrive); };
}

VerbalClip tellWhyNoWarpToTarget(Ship& ship) {
    if (!verbalIsUsable(ship.warp)) return refuse(noDrive);
    return refuse(shipTargetShip(&ship) ? "They are too near for the warp drive."
                                        : "We have no target to warp to.");
}

// Without a system to warp to. Who types on by heart means its digit and the factor's.
VerbalMenu buildNoWarpOutMenu(Ship&) {
    return VerbalMenu(verbalMenuSize, submenu("", [](Ship&) { return VerbalMenu(); }));
}

}  // namespace

VerbalMenu verbalBuildHelmMenu(Ship& ship) {
    const Ship* const target = shipTargetShip(&ship);
    const bool canWarp = verbalIsUsable(ship.warp);
    const bool hasSystems = !navListSystemObjectives(&ship).empty();
    const bool isFar = target && std::sqrt(scanSurfaceDistanceSq(&ship, target)) > shortestWarp;
    return {
        submenu("Warp Out-System", hasSystems ? verbalBuildWarpOutMenu : buildNoWarpOutMenu)
            .when(canWarp && hasSystems)
            .orTell(tellNoDestination(
                "Our orders name no other system: the chart at 9 2 has them all.")),
        submenu("Warp In-System", verbalBuildWarpInMenu)
            .when(canWarp && !navListInSystemObjectives(&ship).empty())
            .orTell(
                tellNoDestination("Our orders name no place here: the chart at 9 2 has them all.")),
        order("Warp To Target", verbalWarpToTarget)
            .when(canWarp && isFar)
            .orTell(tellWhyNoWarpToTarget),
        submenu("Impulse Speed", verbalBuildImpulseMenu)
            .when(verbalIsUsable(ship.impulse))
            .orTell(noImpulse),
        submenu("Emergency Maneuver", emergencyMenu),
        submenu("Standing Orders", verbalBuildCourseMenu),
    };
}

void verbalKeepCourse(Ship* ship) {
    switch (ship->maneuverMode) {
        case ManeuverMode::evasive:
            return (void)shipOrderHelmsmanEvasiveManeuvers(ship);
        case ManeuverMode::pursue:
            return (void)shipOrderHelmsmanFollowTarget(ship);
        case ManeuverMode::maintain:
            // The AI flies a warp, and has to bring the ship out of it.
            if (!ship->flags.hasAny(shipWarpStates)) IssueAICommand(ship, "off");
            return;
        case ManeuverMode::orbit:
            return (void)shipOrderHelmsmanOrbitTarget(ship);
    }
}

void verbalEndStandingOrder(Ship& ship) {
    if (!ship.flags2.has(ShipState2::gunnery) || ship.maneuverMode == ManeuverMode::maintain)
        return;
    ship.maneuverMode = ManeuverMode::maintain;
    verbalKeepCourse(&ship);
}

void verbalCallOffWarp(Ship& ship) {
    if (!ship.flags.has(ShipState::warpEntering) || ship.flags.has(ShipState::warping)) return;
    IssueAICommand(&ship, "off");
    resourceDeactivate(ship.warp);
    if (ship.priorityResource == ship.warp) shipSetPriorityResource(&ship, nullptr);
}

void verbalCheckWarpDrive(Ship* ship) {
    if (ship->warp && !spaceCheckSystemFailure(ship->warp, false))
        eventAdd([] { crewReport(crewHelm, crewLine::warpDriveFails); }, failureReportMs);
}
