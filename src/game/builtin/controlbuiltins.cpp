#include "base/text.h"
#include "game/builtin/registrar.h"
#include "game/hud/keys/scriptkeys.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/frontend/options.h"
#include "game/hud/keys/keys.h"
#include "game/screen/screeninput.h"
#include "game/station/station.h"
#include "game/world/galaxy.h"
#include "platform/window.h"
#include "Wbx/input.h"

namespace {

// --- The front end ----------------------------------------------------------------------------

template <bool withFirstScreen>
void mainMenu(ScriptProgram* program) {
    const Arguments arguments(program, withFirstScreen ? 7 : 6);
    const int firstScreen =
        withFirstScreen ? arguments.integer(7, "Invalid arg 6 given to mainmenubutton") : -1;
    int procedures[5];
    for (int i = 5; i > 0; --i) procedures[i - 1] = arguments.integer(i);
    const OutsideScripts outside;
    feMainMenuSetProcs(program, procedures, arguments.payload(6), firstScreen);
}

void queryEngine(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const int which = arguments.integer(2, "Invalid arg2 passed to queryengine");
    const std::string command = arguments.text(1, "Invalid arg1 passed to queryengine");
    if (!textEqualNoCase(command, "createHandles")) return pushResult(program, 0);
    pushResult(program, which == 0 ? feTeamHandleFirst() : which == 1 ? feTeamHandleSecond() : -1);
}

int quickBattleArgument(const Arguments& arguments, int number) {
    if (!arguments[number].isInt())
        interpretError("Invalid int argument %d to %s.", number, arguments.builtin());
    return arguments.payload(number);
}

void qbGetShip(ScriptProgram* program) {
    const Arguments arguments(program, 2);
    const int side = quickBattleArgument(arguments, 2);
    const int slot = quickBattleArgument(arguments, 1);
    pushResult(program, quickBattleGetShip(slot, side));
}
void qbGetSystem(ScriptProgram* program) { pushResult(program, quickBattleGetSystem()); }
void qbGetSystemCoords(ScriptProgram* program) {
    const int axis = quickBattleArgument(Arguments(program, 1), 1);
    pushResult(program, quickBattleGetCoord(axis));
}

// --- The menu of script keys ---------------------------------------------------------------------

void scriptKeyStart(ScriptProgram* program) {
    keyScriptMenuStart(Arguments(program, 1).text(1, "Invalid arg1 passed to scriptkeystart."));
}

void scriptKeyAdd(ScriptProgram* program) {
    const Arguments arguments(program, 7);
    ScriptMenuItem item;
    for (int i = 7; i > 4; --i) item.values[static_cast<size_t>(i - 5)] = arguments.fraction(i);
    if (const auto text = arguments.textOrNone(4))
        item.argument = ScriptArg(*text);
    else if (arguments[4].isFloat())
        item.argument = ScriptArg(arguments[4].fraction());
    else
        item.argument = ScriptArg(arguments.payload(4));
    item.procedure = {program, arguments.integer(3, "Invaild arg3 passed to scriptkeyadd")};
    item.caption = arguments.text(2, "Invalid arg2 passed to scriptkeyadd");
    item.key = arguments.integer(1, "Invalid arg1 passed to scriptkeyadd");
    pushResult(program, keyAddScriptMenuItem(item) ? 1 : 0);
}

void scriptKeyEnd(ScriptProgram*) {}

// --- The game -----------------------------------------------------------------------------------

void pauseGame(ScriptProgram* program) {
    const int on = Arguments(program, 1).integer(1, "invalid arg 1 to pausegame");
    mainSetPaused(on != 0 ? 1 : 0);
}
void setGameSpeed(ScriptProgram* program) {
    optionsGameSpeed() = static_cast<double>(Arguments(program, 1).fraction(1));
}
void getGameSpeed(ScriptProgram* program) {
    pushResult(program, static_cast<float>(optionsGameSpeed()));
}
void quitGame(ScriptProgram*) { mainRequestQuit(); }
void optionsInterface(ScriptProgram*) {}
void getVersion(ScriptProgram* program) { pushResult(program, "1.0.2"); }
void getSunInfo(ScriptProgram* program) { pushResult(program, spaceGetFirstSunInfo()); }

void exitStation(ScriptProgram* program) {
    stationRequestExit();
    program->flags.set(ProgramFlag::yield);
}

void waitForKey(ScriptProgram*) {
    const OutsideScripts outside;
    // A mouse button that is held is no event.
    while (nwinPollInput() < 0 && !inputQuitRequested()) frameWait();
}

constexpr OpcodeEntry entries[] = {
    {0x80E9, quitGame},          {0x810C, optionsInterface}, {0x812A, getVersion},
    {0x812B, getSunInfo},        {0x8131, mainMenu<false>},  {0x8132, pauseGame},
    {0x817B, queryEngine},       {0x8181, scriptKeyStart},   {0x8182, scriptKeyAdd},
    {0x8183, scriptKeyEnd},      {0x8185, waitForKey},       {0x8187, mainMenu<true>},
    {0x818E, exitStation},       {0x821E, qbGetShip},        {0x821F, qbGetSystem},
    {0x8220, qbGetSystemCoords}, {0x823A, getGameSpeed},     {0x823B, setGameSpeed},
};

}  // namespace

std::span<const OpcodeEntry> controlBuiltins() { return entries; }
