#include "game/hud/verbal/stations.h"

#include "game/hud/verbal/engine.h"
#include "game/sound/voices.h"
#include "game/station/station.h"

namespace {

VerbalMenuItem stationItem(const char* text, Station station) {
    return order(text, [station](Ship& ship) {
        verbalAcknowledge("vsta00", crewCaptain);  // now, not when he comes back
        stationSwitch(&ship, station);
        return VerbalClip();
    });
}

}  // namespace

VerbalMenu verbalBuildStationMenu(Ship&) {
    return {
        stationItem("Goto Engineering", Station::engineering),
        stationItem("Goto Helm", Station::helm),
        stationItem("Goto Communications", Station::comm),
        stationItem("Goto Security", Station::security),
        stationItem("Goto Medical", Station::medical),
        stationItem("Goto Science", Station::science),
        stationItem("Goto Weapons", Station::weapons),
        stationItem("Goto Library", Station::library),
        stationItem("Goto Damage Control", Station::damage),
    };
}
