#include "game/hud/verbal/science.h"

#include "game/bridge/blips.h"
#include "game/hud/hudoptions.h"
#include "game/hud/multidisplay.h"
#include "game/hud/sensing.h"
#include "game/hud/verbal/engineering.h"
#include "game/ship/flight/probes.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"

namespace {

constexpr VerbalSystem scanners{"Scanners", "vsci00", "vsci01", "vsci03",
                                "vsci02",   "vsci02", "vsci03"};
constexpr VerbalSystem ecm{"ECM", "vsci04", "vsci05", "vsci07", "vsci06", "vsci06", "vsci07"};

VerbalMenu verbalBuildRangeMenu(Ship& ship) {
    return choices({"Point Blank", "Short", "Medium", "Long"}, ship.scanMode,
                   [](Ship& own, int range) -> VerbalClip {
                       const int before = std::exchange(own.scanMode, range);
                       shipKeepScanRange();
                       return range > before ? "vsci08" : range < before ? "vsci09" : "";
                   });
}

VerbalMenu verbalBuildVisualMenu(Ship&) {
    return choices({"Wide Angle", "Normal", "Magnify 200%", "Magnify 400%", "Magnify 600%"},
                   hudGetMagnify() - 1, [](Ship&, int step) -> VerbalClip {
                       hudSetMagnify(step + 1);
                       return step == 0 ? "vsci13" : step == 1 ? "vsci14" : "vsci15";
                   });
}

VerbalMenu verbalBuildSensorModeMenu(Ship& ship) {
    return choices({"Elite", "Bore-Sight"}, ship.radarMode, [](Ship& own, int mode) -> VerbalClip {
        own.radarMode = mode;
        return "vsci16";
    });
}

VerbalClip tellWhyBlind(const Ship& ship) {
    if (!ship.scanners) return refuse("No sensors available on this ship.", "nsci00");
    if (ship.scanners->has(ResourceFlag::destroyed))
        return refuse("The sensors are destroyed.", "nsci04");
    if (!ship.scanners->has(ResourceFlag::online))
        return refuse("The sensors have no power.", "nsci05");
    return refuse("The sensors need repairs.", "nsci06");
}

// Greyed while it is on and sees nothing, so that the player hears why.
VerbalMenuItem sensorArrayItem(const Ship& ship) {
    VerbalMenuItem item =
        verbalSwitchItem(ship, scanners, "Activate Sensor Array", "Deactivate Sensor Array")
            .orTell(tellWhyBlind);
    if (resourceIsOnline(ship.scanners) && hudSensorsDown(&ship)) item.available = false;
    return item;
}

}  // namespace

VerbalClip verbalRefuseUnseen(const Ship& ship, const char* otherwise, std::string_view report) {
    return hudSensorsDown(&ship) ? tellWhyBlind(ship) : refuse(otherwise, report);
}

VerbalClip verbalScanTarget(Ship& ship) {
    if (!ship.scanners) return refuse("No sensors available on this ship.", "nsci00");
    if (!ship.target)
        return verbalRefuseUnseen(ship, "Please select a target before attempting a scan.",
                                  "nsci01");
    hudEndReport();  // it would keep the findings waiting
    shipStartScan(&ship);
    return {};
}

VerbalClip verbalLaunchProbe(Ship& ship) {
    if (!ship.probe || ship.ProbeCount <= 0)
        return refuse("No probes available on this ship.", "nsci02");
    if (!ship.target)
        return verbalRefuseUnseen(ship, "Please select a target before launching a probe.",
                                  "nsci03");
    shipRequestProbeLaunch(&ship);
    return "vsci12";
}

VerbalMenu verbalBuildScienceMenu(Ship& ship) {
    return {
        sensorArrayItem(ship),
        verbalPowerItem("Boost Power to Sensors", scanners),
        verbalSwitchItem(ship, ecm, "Activate ECM", "Deactivate ECM"),
        verbalPowerItem("Boost Power to ECM", ecm),
        submenu("Sensor Range", verbalBuildRangeMenu),
        order("Scan Target", verbalScanTarget),
        order("Launch Probe at Target", verbalLaunchProbe),
        submenu("Visual", verbalBuildVisualMenu),
        submenu("Switch Sensor Mode", verbalBuildSensorModeMenu),
    };
}
