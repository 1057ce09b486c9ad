#include "game/hud/verbal/security.h"

#include "game/core/debug.h"
#include "game/hud/verbal/engineering.h"
#include "game/hud/verbal/report.h"
#include "game/hud/verbal/science.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/power.h"
#include "game/station/awayteams.h"
#include "game/text/langstring.h"

namespace {

constexpr VerbalSystem security{"Security", "vsecu00", "vsecu01", "vsecu01",
                                "vsecu00",  "vsecu02", "vsecu03"};
constexpr VerbalSystem transporter{"Transporter", "vsecu12", "vsecu13", "vsecu13",
                                   "vsecu12",     "vsecu04", "vsecu05"};

int healthyMarines(const Ship& ship) {
    return PeopleGetQuantity(shipGetMarines(&ship), PeopleKind::healthy);
}

struct Obstacle {
    const char* reason;
    std::string_view report;
};

// Why nobody can be beamed to or from the target, if so.
std::optional<Obstacle> beamObstacle(Ship& ship) {
    if (!ship.target) return Obstacle{"No target set!", "nsecu00"};
    Ship* const target = shipTargetShip(&ship);
    if (!target) return Obstacle{"Cannot transport to an object that is not a ship!", "nsecu01"};
    switch (IsTransportable(target, &ship).result) {
        case Transportable::yes:
        case Transportable::ownShieldUp:
            return {};
        case Transportable::outOfRange:
            return Obstacle{"That ship is out of range, sir.", "nsecu02"};
        case Transportable::targetShieldsUp:
            return Obstacle{"Their shields are up, sir.", "nsecu03"};
        case Transportable::beamTooWeak:
            return Obstacle{"The transporter beam is too weak, sir.", "nsecu04"};
        case Transportable::unboardable:
            return Obstacle{"What are you doing?  You can't board that!", "nsecu05"};
    }
    return Obstacle{"Unknown non-transportable condition.", {}};
}

// --- Beaming over -------------------------------------------------------------------------------

VerbalClip verbalBeamAwayTeam(Ship& ship, int marines, const char* system) {
    if (const auto obstacle = beamObstacle(ship)) return refuse(obstacle->reason, obstacle->report);
    if (healthyMarines(ship) == 0) return refuse("No marines left to beam!", "nsecu06");
    SecurityTeam* const team = securityGetActiveTeam(&ship);
    if (!team) return refuse("Too many teams out already, cannot send more teams!", "nsecu07");
    securitySendTeam(&ship, *team, marines, securitySystemIndex(system));
    debugPrint("Sending %d marines to take out %s\n", marines, system);
    return "vsecu09";
}

VerbalMenuItem mission(const char* text, int marines, const char* system) {
    return order(text, [=](Ship& ship) { return verbalBeamAwayTeam(ship, marines, system); });
}

VerbalMenuItem sabotage(const Ship* target, const char* text, int marines, const char* system) {
    return mission(text, marines, system)
        .when(target && shipFindResource(target, system))
        .orTell(target ? verbalNoSuchSystem : verbalNoTarget);
}

VerbalMenu verbalBuildEngineSabotageMenu(Ship& ship, int marines) {
    const Ship* const target = shipTargetShip(&ship);
    return {sabotage(target, "Warp", marines, "Warp"),
            sabotage(target, "Impulse", marines, "Impulse"),
            sabotage(target, "Auxilliary", marines, "Auxiliary")};
}

VerbalMenu verbalChooseMarineCount(Ship& ship, int marines) {
    const Ship* const target = shipTargetShip(&ship);
    const auto engines = [=](Ship& own) { return verbalBuildEngineSabotageMenu(own, marines); };
    return {
        mission("Capture Ship", marines, "Bridge").when(target).orTell(verbalNoTarget),
        submenu("Engineering", engines).when(target).orTell(verbalNoTarget),
        sabotage(target, "Security", marines, "Security"),
        sabotage(target, "Transporters", marines, "Transporter"),
        sabotage(target, "Medical", marines, "Medical"),
        sabotage(target, "Life Support", marines, "Life Support"),
        sabotage(target, "Tractor", marines, "Tractor Beam"),
        sabotage(target, "Shields", marines, "Shields"),
        sabotage(target, "Cloak", marines, "Cloak"),
    };
}

// The sizes for which the target has room are marked.
VerbalMenu verbalBuildMarineCountMenu(Ship& ship) {
    const int ready = healthyMarines(ship), room = GetBoardingRoom(shipTargetShip(&ship));
    const auto size = [=](const char* text, int marines) {
        const bool possible = marines > 0 && marines <= ready;
        return submenu(text, [=](Ship& own) { return verbalChooseMarineCount(own, marines); })
            .when(possible)
            .orTell("We don't have so many marines.")
            .marked(possible && marines <= room);
    };
    return {size("5 Marines", 5),   size("10 Marines", 10), size("20 Marines", 20),
            size("30 Marines", 30), size("40 Marines", 40), size("50 Marines", 50),
            size("60 Marines", 60), size("70 Marines", 70), size("All Marines", ready)};
}

// --- Beaming back, and the report ---------------------------------------------------------------

// When all are across, the beam only waits to raise the shield again.
bool isSending(const Ship& ship) { return MarinesGetTransitCount(shipGetMarinesParty(&ship)) > 0; }

VerbalClip tellTransporterTrouble(Ship& ship) {
    if (!verbalIsUsable(ship.transporter)) return refuse("The transporter is wrecked.", "rtranno");
    if (ship.flags.hasAny(shipCloakStates))
        return refuse("We can't beam through our cloak: 7 5 drops it.");
    if (!resourceIsOnline(ship.transporter))
        return refuse(verbalPowerAdvice(resourceCouldRun(ship.transporter),
                                        "The transporter has no power: 4 4 2 gives it some."),
                      "rtranof");
    if (isSending(ship)) return refuse("The transporter is busy: 4 5 calls it off.");
    if (securityTeamAboard(&ship)) return refuse("The transporter is busy: 4 6 calls it off.");
    if (!shipTargetShip(&ship))
        return verbalRefuseUnseen(ship, "We have nowhere to beam to.", "rtrannt");
    return refuse("The transporter is still charging.");
}

VerbalClip verbalRetrieveMarines(Ship& ship) {
    if (const auto obstacle = beamObstacle(ship)) return refuse(obstacle->reason, obstacle->report);
    // A script may have sent them, without a team.
    if (!FindBoardingParty(&ship, shipTargetShip(&ship)))
        return refuse("We have nobody over there, sir.", "nsecu08");
    debugPrint("Retrieving marines from target.\n");
    securityRetrieveTeam(&ship);
    return "vsecu10";
}

VerbalClip verbalSecurityReport(Ship& ship) {
    VerbalReport report("Security Report");
    report.line(langTranslate("Marines"), std::to_string(healthyMarines(ship)));
    const int percent = ship.security ? resourceOutputPercent(ship.security) : 0;
    report.line(langTranslate("Security"),
                percent != 0 ? std::to_string(percent) + '%' : langTranslate("Offline"));
    return "vsecu11";
}

}  // namespace

VerbalMenu verbalBuildSecurityMenu(Ship& ship) {
    securityUpdateTeams(&ship);  // the multi-display does so too, but it may be switched off
    const bool sending = isSending(ship);
    const bool fetching = !sending && securityTeamAboard(&ship);
    const bool ready = !sending && !fetching && shipTargetShip(&ship) &&
                       resourceIsOnline(ship.transporter) &&
                       resourceGetChargeFraction(ship.transporter) >= 1;
    return {
        verbalSwitchItem(ship, security, "Activate Security Systems",
                         "Deactivate Security Systems"),
        verbalPowerItem("Boost Power to Security", security),
        verbalSwitchItem(ship, transporter, "Activate Transporters", "Deactivate Transporters"),
        verbalPowerItem("Boost Power to Transporters", transporter),
        sending ? order("Cancel Transport", silently<securityCancelTransport>)
                      .insteadOf(verbalBuildMarineCountMenu)
                : submenu("Beam Away Team to Target", verbalBuildMarineCountMenu)
                      .when(ready)
                      .orTell(tellTransporterTrouble),
        fetching ? order("Cancel Retrieval", silently<securityCancelRetrieval>)
                 : order("Retrieve Marines from Target", verbalRetrieveMarines)
                       .when(ready)
                       .orTell(tellTransporterTrouble),
        order("Security Report", verbalSecurityReport),
    };
}
