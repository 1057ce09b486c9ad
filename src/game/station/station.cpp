#include "game/station/station.h"

#include "base/state.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/record.h"
#include "game/station/frame/screen.h"
#include "game/station/frame/sounds.h"
#include "game/station/layout/selectbar.h"
#include "game/station/stations.h"
#include "platform/window.h"
#include "Wbx/input.h"

namespace {

struct StationSwitch {
    Station stationNumber = Station::bridge;
};
ProgramState<StationSwitch> state;

// The Crysand send their marines by order only.
void stationLattice(Ship* ship) {
    StationScreen screen(ship, Station::security);
    screen.show(StationScreen::Ambience::none);
    screen.addAnimation("wepan01.flc", stationLayout::latticeStone);
    screen.addAnimation("wepan02.flc", stationLayout::latticeTrace);
    while (screen.poll()) {
    }
}

void runSecurity(Ship* ship) {
    stationRaceOf(ship) == 'c' ? stationLattice(ship) : stationSecurity(ship);
}

constexpr void (*screens[])(Ship*) = {
    stationWeapons, stationEngineering, stationDamageControl, stationMedical, stationComm,
    runSecurity,    stationLibrary,     stationScience,       stationHelm,
};

// Returns whether another screen follows.
bool runScreen(Ship* ship) {
    const size_t index = size_t(state->stationNumber) - 1;
    if (!ship || index >= std::size(screens)) return false;
    StationExit& exit = stationExit();
    exit.stationLeaveScreen = false;
    screens[index](ship);
    return exit.stationLeaveScreen && !exit.stationLeaveAll && !exit.stationShipGone;
}

}  // namespace

void stationSwitch(Ship* ship, Station station) {
    if (!ship || stationIsActive()) return;
    state->stationNumber = station;
    const Ref<Ship> shown = ship;
    fullScreenEnter(ship, FullScreenUse::station);
    stationLoadPowerSounds();
    while (runScreen(shown.get())) {
    }
    stationStopAmbient();
    crewReport(crewSecurity, crewLine::captainOnBridge);
    fullScreenLeave();
    stationFreePowerSounds();
}

Station stationGetCurrent() { return state->stationNumber; }

void stationGoTo(Station next) {
    state->stationNumber = next;
    stationExit().stationLeaveScreen = true;
    stationExit().stationLeaveAll = next == Station::bridge;
}

int stationPollInput() {
    frameWait();
    const int polled = winsysPollInput();
    const int code = inputQuitRequested() ? keyEscape : polled;
    if (code == keyEscape) stationRequestExit();
    return code;
}
