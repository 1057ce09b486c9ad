// Objectives, deadlines, and a mission's begin and end.
#include "base/log.h"
#include "base/text.h"
#include "game/builtin/table.h"
#include "game/core/clock.h"
#include "game/core/deadline.h"
#include "game/core/gamestate.h"
#include "game/frontend/debrief.h"
#include "game/frontend/menu/simulator.h"
#include "game/script/scripthandlers.h"
#include "game/shell/missiondata.h"
#include "game/ship/handles.h"
#include "game/ship/indexstring.h"
#include "game/ship/life/death.h"
#include "game/ship/life/objectives.h"
#include "game/ship/navobjectives.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "game/world/galaxy/loading.h"

#include <algorithm>
namespace {

// --- Objectives ---------------------------------------------------------------------------------

void addObjective(const Arguments& arguments) {
    const int visible = arguments.integer(4, "Invalid arg 4 to shipaddobjective");
    const std::string text = arguments.text(3, "Invalid arg 3 to shipaddobjective");
    const std::string name = arguments.text(2, "Invalid arg 2 to shipaddobjective");
    Ship* const ship = arguments.ship(1, "Invalid arg 1 to shipaddobjective",
                                      "Invalid ship passed to shipaddobjective");
    shipObjectiveAdd(ship, name, text, visible);
}

void deleteObjective(const Arguments& arguments) {
    const std::string name = arguments.text(2, "Invalid arg 2 to shipdeleteobjective");
    shipObjectiveDelete(arguments.ship(1, "Invalid arg 1 to shipdeleteobjective",
                                       "Invalid ship passed to shipdeleteobjective"),
                        name);
}

void deleteObjectives(const Arguments& arguments) {
    shipObjectivesClear(arguments.ship(1, "invalid arg 1 to shipdeleteobjectives",
                                       "Invalid ship passed to shipdeleteobjectives"));
}

struct ObjectiveValue {
    bool (*set)(Ship*, std::string_view, int);
    const char *badShip, *noShip;
};
constexpr ObjectiveValue state{shipObjectiveSetState, "Invalid arg 1 to setobjectivestate",
                               "Invalid ship passed to shipsetobjectivestate"};
constexpr ObjectiveValue level{shipObjectiveSetLevel, "Invalid arg 1 to setobjectivelevel",
                               "Invalid ship passed to shipsetobjectivestate"};
constexpr ObjectiveValue visibility{shipObjectiveSetVisible,
                                    "Invalid arg 1 to setobjectivevisisble",
                                    "Invalid ship passed to shipsetobjectivevisible"};

template <const ObjectiveValue& which>
void setObjective(const Arguments& arguments) {
    const std::string to = std::string(" to ") + arguments.builtin();
    const int value = arguments.integer(3, ("Invalid arg 3" + to).c_str());
    const std::string name = arguments.text(2, ("Invalid arg 2" + to).c_str());
    Ship* const ship = arguments.ship(1, which.badShip, which.noShip);
    // A ship without objectives is one that the player has boarded since.
    if (!which.set(ship, name, value) && ship && ship->objectives)
        logDataFault(arguments.program()->name, 0, arguments.builtin(),
                     "there is no objective \"" + name + '"');
}

template <NavObjectiveKind kind>
void addPlace(const Arguments& arguments) {
    Vector point;
    if (kind == NavObjectiveKind::point)
        point = {arguments.fraction(5), arguments.fraction(6), arguments.fraction(7)};
    const auto complaint = [&](int number) {
        return textFormat("%s:  invalid arg %d", arguments.builtin(), number);
    };
    const auto text = [&](int number) { return arguments.text(number, complaint(number).c_str()); };
    Ship* const ship = arguments.ship(1, complaint(1).c_str());
    const std::string name = text(2), place = text(3);
    navAddObjective(ship, name, place, kind == NavObjectiveKind::system ? place : text(4), kind,
                    point);
}

template <int active>
void switchPlace(const Arguments& arguments) {
    Ship* const ship = arguments.ship(1, "AddSystemObjective:  invalid arg 1");
    const std::string name = arguments.text(2, "AddSystemObjective:  invalid arg 2");
    if (ship) navSetObjectiveValue(ship, name, active);
}

// --- The deadline -------------------------------------------------------------------------------

template <void (*set)(double)>
void setTime(const Arguments& arguments) {
    set(arguments.fraction(1));
}

template <void (*set)(ProcRef)>
void setTimeHandler(const Arguments& arguments) {
    set(arguments.procedure(1, textFormat("Invalid arg to %s", arguments.builtin()).c_str()));
}

void clearTimeHandlers(const Arguments&) {
    clockSetDeadlineHandler({});
    clockSetDeadlineWarningHandler({});
}

void sinceDeadline(const Arguments& arguments) {
    const double seconds = clockGetMissionTime() - clockGetMissionDeadline();
    arguments.give(std::isnan(seconds) ? 0 : static_cast<int>(std::clamp(seconds, -2e9, 2e9)));
}

// --- Who did what -------------------------------------------------------------------------------

// An index that names no ship, listed or deleted, stands for all of them.
const Ship* tallied(const std::string& index) {
    if (const Ship* const listed = shipFindIndexed(index)) return listed;
    for (const Ship* const deleted : shipsDeleted())
        if (const auto own = shipGetIndexString(deleted); own && textEqualNoCase(*own, index))
            return deleted;
    return nullptr;
}

void tallyDamage(const Arguments& arguments) {
    const auto kinds = static_cast<uint32_t>(arguments.numberedInt(3));
    const std::string target = arguments.numberedText(2), source = arguments.numberedText(1);
    arguments.give(damageStatsSum(tallied(source), tallied(target), kinds));
}

void killCredit(const Arguments& arguments) {
    if (const Ship* const ship = arguments.numberedShip(1))
        arguments.give(interpretGetShipHandle(shipGetKiller(ship)));
}

void deathState(const Arguments& arguments) {
    arguments.give(static_cast<int>(shipsGetPlayerDeathState()));
}

// --- The debriefing -----------------------------------------------------------------------------

void setTitle(const Arguments& arguments) { debriefSetTitle(arguments.numberedText(1)); }

void addTextBlock(const Arguments& arguments) {
    const std::string voice = arguments.numberedText(2);
    debriefAddBlock(arguments.numberedText(1), voice);
}

void setFigure(const Arguments& arguments) {
    const std::string text = arguments.numberedText(2);
    debriefSetName(arguments.numberedInt(1), text);
}

void addObjectiveBlock(const Arguments& arguments) {
    const int status = arguments.numberedInt(2);
    objectivesAddBlock(arguments.numberedText(1), status);
}

// --- Begin and end ------------------------------------------------------------------------------

void beginMission(const Arguments&) { mainBeginMission(); }

void endMission(const Arguments& arguments) {
    mainEndMission();
    arguments.program()->flags.set(ProgramFlag::yield);
}

void setMissionNumber(const Arguments& arguments) {
    const int number = arguments.integer(1, "Invalid arg1 passed to setspacemissionnum");
    const OutsideScripts outside;  // it may ask for a disc
    arguments.give(missionSetCurrent(number));
}

void setAvailable(const Arguments& arguments) {
    const int available = arguments.integer(2, "Invalid arg2 passed to setmissionavalible.");
    feSetMissionAvailable(arguments.text(1, "Invalid arg1 passed to setmissionavalible."),
                          available != 0);
}

void setExitHandler(const Arguments& arguments) {
    scriptHandlers().exitMission =
        arguments.procedure(1, "Invalid arg 1 given to SetExitMissionCallback");
}
void setEnterScript(const Arguments& arguments) {
    spaceSetDefaultEnterScript(arguments.procedure(1, "Invalid arg 1 to setdefaultentercall"));
}
void setLeaveScript(const Arguments& arguments) {
    spaceSetDefaultLeaveScript(arguments.procedure(1, "Invalid arg 1 to setdefaultexitcall"));
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x810B, "SetExitMissionCallback", 1, none, setExitHandler,
     "(procedure) runs it when the player presses Esc"},
    {0x8111, "beginmission", 0, none, beginMission, "() sets up a mission's world"},
    {0x8112, "endmission", 0, none, endMission, "() tears it down"},
    {0x8120, "shipaddobjective", 4, none, addObjective,
     "(ship, name, text, visible) gives it an objective"},
    {0x8121, "shipdeleteobjective", 2, none, deleteObjective, "(ship, name) takes it away"},
    {0x8122, "setobjectivestate", 3, none, setObjective<state>,
     "(ship, name, state) open, done or failed"},
    {0x8123, "setobjectivevisible", 3, none, setObjective<visibility>,
     "(ship, name, visible) shows or hides it"},
    {0x8124, "shipdeleteobjectives", 1, none, deleteObjectives,
     "(ship) takes all its objectives away"},
    {0x8140, "setdefaultentercall", 1, none, setEnterScript,
     "(procedure) runs it in star systems that have no procedure of their own"},
    {0x8141, "setdefaultexitcall", 1, none, setLeaveScript,
     "(procedure) the same for leaving them"},
    {0x816C, "setspacemissionnum", 1, result, setMissionNumber,
     "(number) selects a mission's sounds and movies; 0 when they can't be reached"},
    {0x817C, "setmissionavalible", 2, none, setAvailable,
     "(file, on) whether the simulator lists it; the first call lists all others"},
    {0x817E, "getplayerdeathstate", 0, result, deathState,
     "() 0, or 1 when the player's ship has died, 2 when its crew has"},
    {0x81A8, "AddSystemObjective", 3, none, addPlace<NavObjectiveKind::system>,
     "(ship, name, star system) a place for the helm to offer"},
    {0x81A9, "AddInSystemObjective", 4, none, addPlace<NavObjectiveKind::body>,
     "(ship, name, star system, body) the same for a body of it"},
    {0x81AA, "AddInSystemPtObjective", 7, none, addPlace<NavObjectiveKind::point>,
     "(ship, name, star system, caption, x, y, z) the same for a point"},
    {0x81AB, "EnableSystemObjective", 2, none, switchPlace<1>, "(ship, name) the helm offers it"},
    {0x81AC, "DisableSystemObjective", 2, none, switchPlace<0>, "(ship, name) the helm doesn't"},
    {0x81AD, "SetMissionDeadline", 1, none, setTime<clockSetMissionDeadline>, "(seconds) from now"},
    {0x81AE, "setobjectivelevel", 3, none, setObjective<level>,
     "(ship, name, level) how much it matters"},
    {0x81B3, "tallyDamage", 3, result, tallyDamage,
     "(index, index, kinds) what the first ship has done to the second; an index that no ship has "
     "stands for all. Kinds: 0x40000000 with its weapons, 0x80000000 by boarders; plus 0 damage, 1 "
     "ships destroyed, 2 ships disabled, 3 systems destroyed"},
    {0x81B8, "GetMissionDeadlineDelta", 0, result, sinceDeadline,
     "() seconds since the deadline, negative before it"},
    {0x8226, "setDebriefTitle", 1, none, setTitle,
     "(title) of the debriefing, and of a new savegame"},
    {0x8228, "addDebriefBlock", 2, none, addTextBlock,
     "(text, voice) a paragraph of the debriefing"},
    {0x822A, "setStatString", 2, none, setFigure, "(0 to 6, text) a figure of its statistics"},
    {0x822C, "addObjectiveBlock", 2, none, addObjectiveBlock,
     "(text, state) one of its objectives: 0 open, 1 to 3 passed, 4 to 6 failed"},
    {0x8232, "clearmissiondeadlinehandlers", 0, none, clearTimeHandlers, "() forgets both"},
    {0x8233, "clearmissiondeadlinehandlers2", 0, none, clearTimeHandlers, "() the same"},
    {0x8234, "setmissiondeadlinehandler", 1, none, setTimeHandler<clockSetDeadlineHandler>,
     "(procedure) runs it when the deadline has passed"},
    {0x824D, "getKillCredit", 1, result, killCredit, "(ship) who has killed it, or 0"},
    {0x825B, "SetMissionDeadlineWarning", 1, none, setTime<clockSetDeadlineWarning>,
     "(seconds) from now"},
    {0x825C, "setmissiondeadlinewarninghandler", 1, none,
     setTimeHandler<clockSetDeadlineWarningHandler>,
     "(procedure) runs it at the time of the warning"},
};

}  // namespace

std::span<const BuiltinRow> missionBuiltins() { return rows; }
