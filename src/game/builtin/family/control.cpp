// The main menu, menus of script keys, the game's speed, pause and end.
#include "base/text.h"
#include "game/builtin/registrar.h"
#include "game/core/gamestate.h"
#include "game/core/version.h"
#include "game/frontend/menu.h"
#include "game/frontend/menu/battlesetup.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/screen/screeninput.h"
#include "game/script/exports.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/station/station.h"
#include "game/world/galaxy.h"
#include "game/world/galaxy/starsystem.h"
#include "game/zrnet/link/session.h"
#include "platform/window.h"
#include "Wbx/input.h"

#include <algorithm>

namespace {

// --- The front end ----------------------------------------------------------------------------

template <bool withFirstScreen>
void mainMenu(const Arguments& arguments) {
    const int firstScreen =
        withFirstScreen ? arguments.integer(7, "Invalid arg 6 given to mainmenubutton") : -1;
    int procedures[5];
    for (int i = 5; i > 0; --i) procedures[i - 1] = arguments.integer(i);
    const OutsideScripts outside;
    feMainMenuSetProcs(arguments.program(), procedures, arguments.payload(6), firstScreen);
}

int createHandles(int which) {
    return which == 0 ? feTeamHandleFirst() : which == 1 ? feTeamHandleSecond() : -1;
}
int saveFailures(int) { return exportSaveFailures(); }
int slotLocked(int slot) { return slotIsValid(slot) && playerSlot(slot).locked; }
int slotLeft(int slot) { return slotIsValid(slot) && netHasLeft(slot); }
int targetLocked(int) {
    const TargetRecord* const target = shipGetTargetRecord(shipGetPlayer());
    return target && target->locked;
}

constexpr struct {
    const char* command;
    int (*answer)(int which);
} questions[] = {
    {"createHandles", createHandles}, {"saveFailures", saveFailures}, {"slotLocked", slotLocked},
    {"slotLeft", slotLeft},           {"targetLocked", targetLocked},
};

void queryEngine(const Arguments& arguments) {
    const int which = arguments.integer(2, "Invalid arg2 passed to queryengine");
    const std::string command = arguments.text(1, "Invalid arg1 passed to queryengine");
    const auto asked = std::ranges::find_if(
        questions, [&](const auto& one) { return textEqualNoCase(command, one.command); });
    arguments.give(asked == std::end(questions) ? 0 : asked->answer(which));
}

void qbGetShip(const Arguments& arguments) {
    const int side = arguments.numberedInt(2);
    const int slot = arguments.numberedInt(1);
    arguments.give(quickBattleGetShip(slot, side));
}
void qbGetSystem(const Arguments& arguments) { arguments.give(quickBattleGetSystem()); }
void qbGetSystemCoords(const Arguments& arguments) {
    const int axis = arguments.numberedInt(1);
    arguments.give(quickBattleGetCoord(axis));
}

// --- The menu of script keys ---------------------------------------------------------------------

void scriptKeyStart(const Arguments& arguments) {
    keyScriptMenuStart(arguments.program(),
                       arguments.text(1, "Invalid arg1 passed to scriptkeystart."));
}

void scriptKeyAdd(const Arguments& arguments) {
    ScriptMenuItem item;
    for (int i = 7; i > 4; --i) (void)arguments.fraction(i);  // unused
    if (const auto text = arguments.textOrNone(4))
        item.argument = ScriptArg(*text);
    else if (arguments[4].isFloat())
        item.argument = ScriptArg(arguments[4].fraction());
    else
        item.argument = ScriptArg(arguments.payload(4));
    item.procedure = {arguments.program(),
                      arguments.integer(3, "Invaild arg3 passed to scriptkeyadd")};
    item.caption = arguments.text(2, "Invalid arg2 passed to scriptkeyadd");
    item.key = arguments.integer(1, "Invalid arg1 passed to scriptkeyadd");
    arguments.give(keyAddScriptMenuItem(std::move(item)) ? 1 : 0);
}

void scriptKeyEnd(const Arguments&) {}

// --- The game -----------------------------------------------------------------------------------

void pauseGame(const Arguments& arguments) {
    const int on = arguments.integer(1, "invalid arg 1 to pausegame");
    mainSetPaused(on != 0 ? 1 : 0);
}
void setGameSpeed(const Arguments& arguments) { shipsSetGameSpeed(arguments.fraction(1)); }
void getGameSpeed(const Arguments& arguments) { arguments.give(shipsGetGameSpeed()); }
void quitGame(const Arguments&) { mainRequestQuit(); }
void optionsInterface(const Arguments&) {}
void getVersion(const Arguments& arguments) { arguments.give(gameVersion); }
void getSunInfo(const Arguments& arguments) {
    const StarSystem* const system = systemRecordAt(spaceGetStoredLocation());
    if (!system) return arguments.give(spaceGetFirstSunInfo());
    arguments.give(int(std::ranges::count(system->bodies, BodyType::planet, &SystemBody::type)));
}

void exitStation(const Arguments& arguments) {
    stationRequestExit();
    arguments.program()->flags.set(ProgramFlag::yield);
}

void waitForKey(const Arguments&) {
    const OutsideScripts outside;
    // A mouse button that is held is no event.
    while (nwinPollInput() < 0 && !inputQuitRequested()) frameWait();
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80E9, "quitgame", 0, none, quitGame, "() ends the game"},
    {0x810C, "optionsinterface", 0, none, optionsInterface, "() does nothing"},
    {0x812A, "getversion", 0, result, getVersion, "() the game's version, as a text"},
    {0x812B, "getsuninfo", 0, result, getSunInfo,
     "() how many planets the present system's sun has"},
    {0x8131, "mainmenu", 6, none, mainMenu<false>,
     "(five procedures, layout) runs the main menu. They get what the player wants: to play (a "
     "saved game's slot, or -1), a mission's file, to save (the slot), to leave the menu (0 back, "
     "1 out, 2 again), a network scenario"},
    {0x8132, "pausegame", 1, none, pauseGame, "(on) stops the game, or lets it go on"},
    {0x817B, "queryengine", 2, result, queryEngine,
     "(question, n) \"createHandles\": the first or second team of a battle of the player's "
     "making; \"saveFailures\": how often saveexports has failed; \"targetLocked\": 1 while the "
     "player's target is locked; of a network game's slot, \"slotLocked\": 1 when a guest has "
     "locked his settings, \"slotLeft\": 1 when he has said goodbye"},
    {0x8181, "scriptkeystart", 1, none, scriptKeyStart,
     "(title) lays a menu of keys over the view, unless there is one"},
    {0x8182, "scriptkeyadd", 7, result, scriptKeyAdd,
     "(key, caption, procedure, its one argument, three unused numbers) adds a key, at most ten; "
     "1 when it fitted"},
    {0x8183, "scriptkeyend", 0, none, scriptKeyEnd,
     "() does nothing: the first key chosen closes the menu, and Esc"},
    {0x8185, "waitforkey", 0, none, waitForKey, "() waits for a key"},
    {0x8187, "mainmenubutton", 7, none, mainMenu<true>,
     "(five procedures, layout, screen) runs the main menu from this screen"},
    {0x818E, "exitstation", 0, none, exitStation, "() closes the station that is up"},
    {0x821E, "qbGetShip", 2, result, qbGetShip, "(slot, side) a class chosen for the quick battle"},
    {0x821F, "qbGetSystem", 0, result, qbGetSystem, "() the system chosen for the quick battle"},
    {0x8220, "qbGetSystemCoords", 1, result, qbGetSystemCoords, "(axis) a coordinate of its place"},
    {0x823A, "getGameSpeed", 0, result, getGameSpeed, "() how fast game time runs"},
    {0x823B, "setGameSpeed", 1, none, setGameSpeed, "(factor) sets that for this mission"},
};

}  // namespace

std::span<const BuiltinRow> controlBuiltins() { return rows; }
