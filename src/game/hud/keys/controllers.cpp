#include "game/hud/keys/controllers.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/flightcontrols.h"
#include "game/hud/verbal/engine.h"
#include "game/world/viewcamera.h"
#include "Wbx/keyboard.h"

#include <algorithm>
#include <array>
#include <sstream>

namespace {

template <ViewDirection direction>
void look() {
    viewSetDirection(direction);
    keyTellWayBack();  // the direction is the eye's, so nothing is seen of it from outside
}

struct Function {
    std::string_view name;
    void (*handler)();
    bool held = false, steers = false, repeats = false;
};
constexpr Function functions[] = {
    {"FirePrimary", FirePrimary, true},
    {"FireSecondary", FireSecondary, true},
    {"FireHeavy", FireHeavy, true},
    {"FireHeavy2", FireHeavy2, true},
    {"FireSpecial", FireSpecial, true},
    {"TurnLeft", TurnLeft, true, true},
    {"TurnRight", TurnRight, true, true},
    {"RollLeft", RollLeft, true, true},
    {"RollRight", RollRight, true, true},
    {"PitchUp", PitchUp, true, true},
    {"PitchDown", PitchDown, true, true},
    {"Accelerate", Accelerate, true, true},
    {"Decelerate", Decelerate, true, true},
    {"FireAll", FireAll, true},
    {"GunneryFore", GunneryFore},
    {"GunneryAft", GunneryAft},
    {"GunneryPort", GunneryPort},
    {"GunneryStarboard", GunneryStarboard},
    {"CycleSensorRange", CycleSensorRange},
    {.name = "MagnifyPlus", .handler = hudMagnifyIn, .repeats = true},
    {.name = "MagnifyMinus", .handler = hudMagnifyOut, .repeats = true},
    {"CycleTargetingMode", CycleTargetingMode},
    {"ExternalCamera", ExternalCamera},
    {"ChaseCamera", ChaseCamera},
    {.name = "ExternalZoomIn", .handler = ExternalZoomIn, .repeats = true},
    {.name = "ExternalZoomOut", .handler = ExternalZoomOut, .repeats = true},
    {"ChatMacro1", [] { ChatMacro(0); }},
    {"ChatMacro2", [] { ChatMacro(1); }},
    {"ChatMacro3", [] { ChatMacro(2); }},
    {"ChatMacro4", [] { ChatMacro(3); }},
    {"ProgChatMacro1", [] { ProgChatMacro(0); }},
    {"ProgChatMacro2", [] { ProgChatMacro(1); }},
    {"ProgChatMacro3", [] { ProgChatMacro(2); }},
    {"ProgChatMacro4", [] { ProgChatMacro(3); }},
    {"SetChatMode", SetChatMode},
    {"TogglePing", TogglePing},
    {"PowerOnOffTractor", PowerOnOffTractor},
    {"CycleFiringMode", CycleFiringMode},
    {"NextSubtarget", NextSubtarget},
    {"ForwardView", look<ViewDirection::fore>},
    {"AftView", look<ViewDirection::aft>},
    {"PortView", look<ViewDirection::port>},
    {"StarboardView", look<ViewDirection::starboard>},
    {"DorsalView", look<ViewDirection::dorsal>},
    {"VentralView", look<ViewDirection::ventral>},
    {"AllStop", AllStop},
};

// With the places of the English layout.
constexpr ButtonSlot buttons[] = {
    {"A", 65, 30},      {"B", 66, 48},      {"C", 67, 46},      {"D", 68, 32},
    {"E", 69, 18},      {"F", 70, 33},      {"G", 71, 34},      {"H", 72, 35},
    {"I", 73, 23},      {"J", 74, 36},      {"K", 75, 37},      {"L", 76, 38},
    {"M", 77, 50},      {"N", 78, 49},      {"O", 79, 24},      {"P", 80, 25},
    {"Q", 81, 16},      {"R", 82, 19},      {"S", 83, 31},      {"T", 84, 20},
    {"U", 85, 22},      {"V", 86, 47},      {"W", 87, 17},      {"X", 88, 45},
    {"Y", 89, 21},      {"Z", 90, 44},      {"TAB", 9, 15},     {"LSHIFT", 0, 42},
    {"LCTRL", 0, 29},   {"LALT", 0, 56},    {"`", 96, 41},      {"_", 95, 12, '-'},
    {"=", 61, 13},      {"\\", 92, 43},     {"|", 124, 43},     {"[", 91, 26},
    {"{", 123, 26},     {"]", 93, 27},      {"}", 125, 27},     {";", 59, 39},
    {":", 58, 39},      {"'", 39, 40},      {"\"", 34, 40},     {",", 44, 51},
    {"<", 60, 51},      {">", 62, 52, '.'}, {"?", 63, 53, '/'}, {"BACK", 0, 14},
    {"ENTER", 13, 28},  {"SPACE", 32, 57},  {"RSHIFT", 0, 54},  {"RCTRL", 0, 157},
    {"RALT", 0, 184},   {"INS", 0, 210},    {"DEL", 0, 211},    {"HOME", 0, 199},
    {"END", 0, 207},    {"PGUP", 0, 201},   {"PGDN", 0, 209},   {"UP", 0, 200},
    {"DOWN", 0, 208},   {"LEFT", 0, 203},   {"RIGHT", 0, 205},  {"F1", 315, 59},
    {"F2", 316, 60},    {"F3", 317, 61},    {"F4", 318, 62},    {"F5", 319, 63},
    {"F6", 320, 64},    {"F7", 321, 65},    {"F8", 322, 66},    {"JOY1", 529, 256},
    {"JOY2", 530, 257}, {"JOY3", 531, 258}, {"JOY4", 532, 259}, {"JOY5", 537, 264},
    {"JOY6", 538, 265}, {"JOY7", 539, 266}, {"JOY8", 540, 267}, {"HATU", 533, 260},
    {"HATR", 534, 261}, {"HATD", 535, 262}, {"HATL", 536, 263},
};

constexpr int lastKeyboardScan = 255;

constexpr std::string_view mapFiles[] = {"keyfuncs.dat", "keyfunc1.dat", "keyfunc2.dat"};

struct Maps {
    std::vector<KeyFuncRecord> records;
    std::array<size_t, std::size(mapFiles) + 1> firstOfFile{};
    size_t selected = 0;
    std::array<std::optional<size_t>, std::size(buttons)> assigned;
};
ProgramState<Maps> maps;

template <class Table>
int rowNamed(const Table& table, std::string_view name) {
    const auto found =
        std::ranges::find_if(table, [name](auto& row) { return textEqualNoCase(row.name, name); });
    return found == std::end(table) ? -1 : static_cast<int>(found - std::begin(table));
}

// A row of the table by its name, or an order by its code: "VB84".
bool setFunction(KeyFuncRecord& record, std::string_view word) {
    if (textStartsNoCase(word, "VB")) {
        record.handler = verbalRunOrder;
        record.argument = textLeadingInt(word.substr(2));
        return record.argument >= 1 && record.argument <= 999'999'999;
    }
    record.handler = keyfuncDispatch;
    record.argument = rowNamed(functions, word);
    if (record.argument < 0) return false;
    record.held = functions[record.argument].held;
    record.repeats = functions[record.argument].repeats;
    return true;
}

// Returns what is wrong with the line, or null.
const char* readRecord(std::string_view line) {
    const std::string_view keyword = line.substr(0, line.find_first_of(" \t"));
    if (keyword != "Comment" && keyword != "Function") return "Invalid specifier";
    const size_t open = keyword.size() + 1, close = line.find('"', open + 1);
    if (close == line.npos || line[open] != '"') return "Syntax error";

    std::istringstream words{std::string(line.substr(close + 1))};
    const auto number = [&words] {
        std::string word;
        words >> word;
        return textLeadingInt(word);
    };
    KeyFuncRecord record{std::string(line.substr(open + 1, close - open - 1)), number(), number()};
    std::string function;
    if (keyword == "Function") {
        record.width = number();
        record.height = number();
        words >> function;
    }
    if (!words) return "Syntax error";
    if (!function.empty() && !setFunction(record, function)) return "Error determining function";
    maps->records.push_back(std::move(record));
    return nullptr;
}

// The keyboard's, if it has one: a gamepad's button comes first in the maps.
std::string buttonNameOf(std::string_view function) {
    KeyFuncRecord wanted;
    if (!setFunction(wanted, function)) return "-";
    std::string name = "-";
    for (const KeyFuncRecord& record : maps->records) {
        if (record.button < 0 || record.handler != wanted.handler ||
            record.argument != wanted.argument)
            continue;
        name = keyfuncButtonName(record.button);
        if (buttons[record.button].scan <= lastKeyboardScan) break;
    }
    return name;
}

bool steers(int key) {
    for (int number = 0; const ButtonSlot& button : buttons) {
        const KeyFuncRecord* const record = keyfuncAssigned(number++);
        if (button.scan == key && record && record->held && functions[record->argument].steers)
            return true;
    }
    return false;
}

std::optional<std::string> readFile(std::string_view name) {
    const auto bytes = fileLoadWhole(GamePath(std::string(name)));
    return bytes ? std::optional(std::string(textOf(*bytes))) : std::nullopt;
}

}  // namespace

std::span<const ButtonSlot> keyfuncButtons() { return buttons; }

std::string keyfuncButtonName(int button) {
    const ButtonSlot& slot = buttons[button];
    const int sign = slot.scan <= lastKeyboardScan ? kbSignInPlaceOf(slot.scan) : 0;
    return sign != 0 ? std::string(1, static_cast<char>(sign)) : std::string(slot.name);
}

std::span<KeyFuncRecord> keyfuncRecords() { return maps->records; }

const KeyFuncRecord* keyfuncAssigned(int button) {
    const auto record = maps->assigned[static_cast<size_t>(button)];
    return record ? &maps->records[*record] : nullptr;
}

bool keyfuncUsesKey(int scan) {
    for (int number = 0; const ButtonSlot& button : buttons)
        if (keyfuncAssigned(number++) && button.scan == scan) return true;
    return false;
}

void keyfuncLoadAll() {
    *maps = {};
    kbSetTestOfOwnUse(keyfuncUsesKey);
    for (size_t next = 1; const std::string_view name : mapFiles) {
        const auto text = readFile(name);
        if (!text) logMissing("key functions", name);
        keyfuncParse(text.value_or(""), name);
        maps->firstOfFile[next++] = maps->records.size();
    }
}

void keyfuncParse(std::string_view text, std::string_view fileName) {
    LineReader lines(text);
    for (int number = 1; const auto whole = lines.next(); ++number) {
        const std::string_view line = textTrim(whole->substr(0, whole->find('#')));
        if (const char* const fault = line.empty() ? nullptr : readRecord(line))
            logDataFault(fileName, number, "", fault);
    }
}

std::span<KeyFuncRecord> keyfuncSelectFile(std::string_view fileName) {
    const auto found = std::ranges::find_if(
        mapFiles, [fileName](std::string_view name) { return textEqualNoCase(name, fileName); });
    maps->selected = static_cast<size_t>(found - std::begin(mapFiles));
    return keyfuncSelected();
}

std::span<KeyFuncRecord> keyfuncSelected() {
    const auto& first = maps->firstOfFile;
    const size_t i = maps->selected;
    if (i >= std::size(mapFiles)) return {};
    return keyfuncRecords().subspan(first[i], first[i + 1] - first[i]);
}

bool keyfuncAssignButton(int button, int record) {
    const auto slot = static_cast<size_t>(button), entry = static_cast<size_t>(record);
    if (slot >= std::size(buttons) || entry >= maps->records.size()) return false;
    if (buttons[slot].code == 0 && !maps->records[entry].held) {
        debugPrint("DANGERPLACE - Can't assign a non-ascii key to an ascii function.\n");
        return false;
    }
    std::ranges::replace(maps->assigned, std::optional(entry), std::nullopt);
    for (KeyFuncRecord& other : maps->records)
        if (other.button == button) other.button = -1;
    maps->assigned[slot] = entry;
    maps->records[entry].button = button;
    return true;
}

void keyfuncLoadAssignments(std::string_view fileName) {
    const auto text = readFile(fileName);
    if (!text) return;
    maps->assigned = {};
    for (KeyFuncRecord& record : maps->records) record.button = -1;
    LineReader lines(*text);
    lines.next();
    while (const auto line = lines.next()) {
        std::istringstream words{std::string(*line)};
        int record, button;
        if (!(words >> record >> button) || record < 0 || record >= std::ssize(maps->records) ||
            button < 0 || button >= std::ssize(buttons))
            continue;
        maps->records[static_cast<size_t>(record)].button = button;
        maps->assigned[static_cast<size_t>(button)] = static_cast<size_t>(record);
    }
}

bool keyfuncSaveAssignments(std::string_view fileName) {
    std::string text = "***   Created by ZR - do not modify!!!\n";
    for (int number = 0; const KeyFuncRecord& record : maps->records)
        text += textFormat("%d\t%d\n", number++, record.button);
    return fileWriteWhole(fileName, bytesOf(text));
}

std::string keyfuncNameKeys(std::string_view text) {
    std::string named;
    for (size_t open; (open = text.find('{')) != text.npos;) {
        const size_t close = text.find('}', open);
        if (close == text.npos) break;
        named += text.substr(0, open);
        named += buttonNameOf(text.substr(open + 1, close - open - 1));
        text.remove_prefix(close + 1);
    }
    return named.append(text);
}

int keyfuncFindButton(std::string_view name) { return rowNamed(buttons, name); }

int keyfuncFindFunction(std::string_view name) {
    const int row = rowNamed(functions, name);
    for (int number = 0; const KeyFuncRecord& record : maps->records) {
        if (record.handler == keyfuncDispatch && record.argument == row) return number;
        ++number;
    }
    return -1;
}

void keyfuncEndHolds() { kbFlushBut(steers); }

void keyfuncDispatch(int row) {
    if (row >= 0 && row < std::ssize(functions)) functions[row].handler();
}
