#include "game/hud/keys/keys.h"

#include "base/state.h"
#include "game/ai/order/commands.h"
#include "game/core/paths.h"
#include "game/hud/keys/bindings.h"
#include "game/hud/keys/debugmenus.h"
#include "game/hud/keys/flightcontrols.h"
#include "game/hud/keys/keycodes.h"
#include "game/hud/verbal/engine.h"
#include "game/script/scripthandlers.h"
#include "game/ship/ship.h"
#include "game/text/stringsfile.h"
#include "Wbx/dialogs.h"
#include "Wbx/keyboard.h"
#include "Wbx/scheme.h"

#include <array>

namespace {

struct Keys {
    std::array<KeyFunction, keyFunctionCount> functions;
    std::vector<KeyGroup> groups;
    std::optional<KeyLists> lists;
    bool enabled = true, flightControls = true, defaultsInstalled = false;
};
ProgramState<Keys> keys;

void keyExitSubMenu() {
    if (!keyDebugMenuBack()) keyExitProgram();
}

template <char word>
void judgeAI() {
    if (Ship* const player = shipGetPlayer()) IssueAICommand(player, std::string(1, word));
}

template <void (*run)(int), int argument>
void with() {
    run(argument);
}

struct Row {
    const char* name;  // null: the entry of the strings file
    KeyListKind list;
    void (*handler)();
    int entry = -1;
};

using enum KeyListKind;
// clang-format off
constexpr Row rows[keyFunctionCount] = {
    {"MenuKey", ascii, with<keyDebugMenuRun, 0>},   {"MenuKey", ascii, with<keyDebugMenuRun, 1>},
    {"MenuKey", ascii, with<keyDebugMenuRun, 2>},   {"MenuKey", ascii, with<keyDebugMenuRun, 3>},
    {"MenuKey", ascii, with<keyDebugMenuRun, 4>},   {"MenuKey", ascii, with<keyDebugMenuRun, 5>},
    {"MenuKey", ascii, with<keyDebugMenuRun, 6>},   {"MenuKey", ascii, with<keyDebugMenuRun, 7>},
    {"MenuKey", ascii, with<keyDebugMenuRun, 8>},   {"MenuKey", ascii, with<keyDebugMenuRun, 9>},
    {"MenuKey", ascii, with<keyDebugMenuRun, 10>},  {"MenuKey", direct, with<keyDebugMenuRun, 11>},
    {"MenuKey", direct, with<keyDebugMenuRun, 12>}, {"MenuKey", direct, with<keyDebugMenuRun, 13>},
    {"MenuKey", ascii, with<keyDebugMenuRun, 14>},  {"MenuKey", ascii, with<keyDebugMenuRun, 15>},
    {"MenuKey", ascii, with<verbalMenuSelect, 1>},  {"MenuKey", ascii, with<verbalMenuSelect, 2>},
    {"MenuKey", ascii, with<verbalMenuSelect, 3>},  {"MenuKey", ascii, with<verbalMenuSelect, 4>},
    {"MenuKey", ascii, with<verbalMenuSelect, 5>},  {"MenuKey", ascii, with<verbalMenuSelect, 6>},
    {"MenuKey", ascii, with<verbalMenuSelect, 7>},  {"MenuKey", ascii, with<verbalMenuSelect, 8>},
    {"MenuKey", ascii, with<verbalMenuSelect, 9>},  {"MenuKey", ascii, with<verbalMenuSelect, 10>},
    {"Accelerate", direct, Accelerate},  // 26
    {"Decelerate", direct, Decelerate},
    {"Stop", direct, AllStop},
    {nullptr, direct, RollLeft, 430},
    {nullptr, direct, RollRight, 431},  // 30
    {nullptr, direct, PitchUp, 436},
    {nullptr, direct, PitchDown, 437},
    {nullptr, direct, TurnLeft, 438},
    {nullptr, direct, TurnRight, 439},
    {nullptr, direct, FirePrimary, 448},
    {nullptr, direct, FireSecondary, 447},
    {"Fire Heavy Photon", ascii, FireHeavy},
    {"Fire Heavy Disruptor", direct, FireHeavy2},
    {"Fire Special Weapon", direct, FireSpecial},
    {"Exit Sub-Menu or Simulator", ascii, keyExitSubMenu},  // 40
    {"Reward AI", ascii, judgeAI<'+'>},
    {"Punish AI", ascii, judgeAI<'-'>},
    {"Chat Macro 1", direct, with<ChatMacro, 0>},
    {"Chat Macro 2", direct, with<ChatMacro, 1>},
    {"Chat Macro 3", direct, with<ChatMacro, 2>},
    {"Chat Macro 4", direct, with<ChatMacro, 3>},
    {"Program Chat Macro 1", direct, with<ProgChatMacro, 0>},
    {"Program Chat Macro 2", direct, with<ProgChatMacro, 1>},
    {"Program Chat Macro 3", direct, with<ProgChatMacro, 2>},
    {"Program Chat Macro 4", direct, with<ProgChatMacro, 3>},  // 50
    {"Change Chat Mode", direct, SetChatMode},
    {"Toggle ping display", direct, TogglePing},
    {"Toggle external camera", ascii, keyToggleExternalCamera},
    {"Zoom external camera in", direct, ExternalZoomIn},
    {"Zoom external camera out", direct, ExternalZoomOut},
    {"Match Speed", ascii, with<verbalRunOrder, 247>},
    {"Nearest Enemy", ascii, with<verbalRunOrder, 84>},
    {"Next Target", ascii, with<verbalRunOrder, 87>},
    {"Screenshot", ascii, keyScreenshot},
};
// clang-format on

}  // namespace

KeyFunction& keyFunction(int row) { return keys->functions[static_cast<size_t>(row)]; }
const std::vector<KeyGroup>& keyGroups() { return keys->groups; }
const KeyLists* keyGetLists() { return keys->lists ? &*keys->lists : nullptr; }
void keyStackSetLists(KeyLists lists) { keys->lists = std::move(lists); }

void keyRegisterFunctions() {
    for (int number = 0; const Row& row : rows)
        keyFunction(number++) = {row.handler, row.name ? row.name : stringsText(row.entry),
                                 row.list};
    keyDebugMenuReset();
    keyTablesBuild();
    keys->groups = {
        // Flight
        {stringsText(0),
         {KeyRow::accelerate, KeyRow::decelerate, KeyRow::rollLeft, KeyRow::rollRight,
          KeyRow::pitchUp, KeyRow::pitchDown, KeyRow::turnLeft, KeyRow::turnRight}},
        // Weapons
        {stringsText(2),
         {KeyRow::firePrimary, KeyRow::fireSecondary, KeyRow::fireHeavyPhoton,
          KeyRow::fireHeavyDisruptor, KeyRow::fireSpecial, KeyRow::rewardAI, KeyRow::punishAI,
          KeyRow::stop}},
        // Targeting
        {stringsText(3), {KeyRow::nearestEnemy, KeyRow::nextTarget}},
        // Views
        {stringsText(1),
         {KeyRow::matchSpeed, KeyRow::externalCamera, KeyRow::zoomIn, KeyRow::zoomOut,
          KeyRow::screenshot, KeyRow::leave, KeyRow::pingDisplay, KeyRow::chatMacro,
          KeyRow::chatMacro + 1, KeyRow::chatMacro + 2, KeyRow::chatMacro + 3}},
        // Orders
        {stringsText(4),
         {KeyRow::chatMode, KeyRow::programChatMacro, KeyRow::programChatMacro + 1,
          KeyRow::programChatMacro + 2, KeyRow::programChatMacro + 3}},
        // Stations
        {stringsText(5),
         {KeyRow::order, KeyRow::order + 1, KeyRow::order + 2, KeyRow::order + 3, KeyRow::order + 4,
          KeyRow::order + 5, KeyRow::order + 6, KeyRow::order + 7, KeyRow::order + 8,
          KeyRow::order + 9, -1, -1, -1}},
    };
}

void keyStackReset() { keys->lists.reset(); }

void keyLoadBindings() {
    KeyLists lists;
    const GamePath usual = mainResolvePath("default.kbf");
    if (!keyReadBindingsFile(mainResolvePath("custom.kbf"), lists) &&
        !keyReadBindingsFile(usual, lists)) {
        keyInstallDefaults(lists);
        (void)keySaveBindings(usual, lists);  // without the file, the next mission does the same
    }
    keys->lists = std::move(lists);
    keys->enabled = true;
}

void keyResetToDefaults() {
    keyInstallDefaults(keys->lists.emplace());
    keys->enabled = keys->defaultsInstalled = true;
}
int keyGetSubMenuState() { return keys->defaultsInstalled; }

void keyFreeAll() {
    keys->lists.reset();
    keys->functions = {};
    keys->groups.clear();
    keyTablesFree();
}

void keyLockFunctions(bool locked) {
    keys->enabled = !locked;
    if (!locked) kbFlush();
}

void keyEnableFunctions(bool enabled) {
    enabled ? kbEnable() : kbDisable();
    keyLockFunctions(!enabled);
}

bool keyFunctionsEnabled() { return keys->enabled; }
void keySetFlightControlsEnabled(bool enabled) { keys->flightControls = enabled; }
bool keyFlightControlsEnabled() { return keys->flightControls; }

void keyExitProgram() {
    if (const ProcRef leave = scriptHandlers().exitMission)
        leave.interrupt();
    else
        winsysMessageBox("You're bummed.  No exit prog defined.", 160, 200, colorMessage);
}
