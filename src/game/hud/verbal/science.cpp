#include "game/hud/verbal/science.h"

#include "game/hud/hudoptions.h"
#include "game/hud/verbal/engineering.h"
#include "game/ship/flight/probes.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"

namespace {

constexpr VerbalSystem scanners{"Scanners", "vsci00", "vsci01", "vsci03",
                                "vsci02",   "vsci02", "vsci03"};
constexpr VerbalSystem ecm{"ECM", "vsci04", "vsci05", "vsci07", "vsci06", "vsci06", "vsci07"};

// Settings that count from 0.
VerbalMenu choices(std::initializer_list<const char*> texts, int present,
                   VerbalClip (*set)(Ship&, int)) {
    VerbalMenu menu;
    for (int value = 0; const char* const text : texts) {
        menu.push_back(
            order(text, [=](Ship& ship) { return set(ship, value); }).marked(value == present));
        ++value;
    }
    return menu;
}

VerbalMenu verbalBuildRangeMenu(Ship& ship) {
    return choices({"Point Blank", "Short", "Medium", "Long"}, ship.scanMode,
                   [](Ship& own, int range) -> VerbalClip {
                       const int before = std::exchange(own.scanMode, range);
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

VerbalClip verbalScanTarget(Ship& ship) {
    if (ship.scanners && ship.target) shipStartScan(&ship);
    return {};
}

VerbalClip verbalLaunchProbe(Ship& ship) {
    if (!ship.probe || ship.ProbeCount <= 0 || !ship.target) return {};
    shipRequestProbeLaunch(&ship);
    return "vsci12";
}

}  // namespace

VerbalMenu verbalBuildScienceMenu(Ship& ship) {
    return {
        verbalSwitchItem(ship, scanners, "Activate Sensor Array", "Deactivate Sensor Array"),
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
