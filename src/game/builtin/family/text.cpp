// Arrays, files, texts and exported variables.
#include "base/text.h"

#include "base/random.h"
#include "base/state.h"
#include "game/builtin/table.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/handover.h"
#include "game/hud/keys/debugactions.h"
#include "game/script/arrays.h"
#include "game/script/exports.h"
#include "game/ship/load/classes.h"
#include "platform/clock.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"
#include "Wbx/scheme.h"

#include <bit>

namespace {

struct Timer {
    uint64_t startSecond = 0;
};
ProgramState<Timer> timer;

// A text, or nothing for an int.
std::optional<std::string> textOrInt(const Arguments& arguments, int number,
                                     const char* complaint) {
    if (!arguments[number].isString()) arguments.integer(number, complaint);
    return arguments.textOrNone(number);
}

// --- Arrays -------------------------------------------------------------------------------------

void newArray(const Arguments& arguments) { arguments.give(arrayNew()); }

void addElement(const Arguments& arguments) {
    const int array = arguments.integer(1, "Invalid arg 1 passed to arrayadd.");
    arguments.give(arrayAdd(array, textOrInt(arguments, 2, "Invalid arg 2 passed to arrayadd.")));
}

void setElement(const Arguments& arguments) {
    const int array = arguments.integer(1, "Invalid arg1 passed to arraysetelement.");
    const int index = arguments.integer(2, "Invalid arg2 passed to arraysetelement.");
    arraySetElement(array, index, textOrInt(arguments, 3, "Invalid arg3 passed to arrayadd."));
}

void getElement(const Arguments& arguments) {
    const int array = arguments.integer(1, "Invalid arg1 passed to arrayquery.");
    const int index = arguments.integer(2, "Invalid arg2 passed to arrayquery.");
    if (const char* const text = queryElement(array, index)) arguments.give(text);
}

int onlyArray(const Arguments& arguments) {
    if (!arguments[1].isInt()) interpretError("Invalid arg1 passed to %s.", arguments.builtin());
    return arguments.payload(1);
}

void countElements(const Arguments& arguments) {
    arguments.give(std::max(arrayGetNumElements(onlyArray(arguments)), 0));
}
void clearArray(const Arguments& arguments) { arrayClear(onlyArray(arguments)); }
void freeArray(const Arguments& arguments) { arrayFree(onlyArray(arguments)); }
void freeAllArrays(const Arguments&) { arrayFreeAll(); }

// --- Files --------------------------------------------------------------------------------------

void fileWrite(const Arguments& arguments) {
    const std::string name = arguments.text(1, "Invalid arg 1 to filewrite.");
    const std::string text = textOrInt(arguments, 2, "Invalid arg2 to filewrite.")
                                 .value_or(std::to_string(arguments.payload(2)));
    if (const DbFilePtr file = fileOpen(mainResolvePath(name), "at"))
        dbfWrite(text.data(), 1, text.size(), file);
}

// Without their ends. Nothing when the file can't be opened.
std::optional<std::vector<std::string>> linesOf(const std::string& name) {
    const DbFilePtr file = fileOpen(mainResolvePath(name), "rt");
    if (!file) return {};
    std::vector<std::string> lines;
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);)
        lines.push_back(line.substr(0, line.find_first_of("\r\n")));
    return lines;
}

void readLine(const Arguments& arguments) {
    const auto key = textOrInt(arguments, 2, "Error invalid arg2 passed to readlnfile");
    const auto lines = linesOf(arguments.text(1, "Error invalid arg1 passed to readlnfile"));
    if (!lines) return;
    auto answer = lines->begin();
    if (key) {
        answer =
            std::ranges::find_if(*lines, [&](auto& line) { return textEqualNoCase(line, *key); });
        if (answer != lines->end()) ++answer;
    }
    if (answer != lines->end() && !answer->empty()) arguments.give(*answer);
}

void numberedLine(const Arguments& arguments) {
    const int number = arguments.numberedInt(2);
    const auto lines = linesOf(arguments.numberedText(1));
    if (!lines) return arguments.give("");
    if (number < 1 || std::cmp_greater(number, lines->size())) return arguments.give("EOF");
    arguments.give((*lines)[static_cast<size_t>(number - 1)]);
}

// --- Texts --------------------------------------------------------------------------------------

constexpr const char* badCut = "Invalid arg to getSubString.";

void subString(const Arguments& arguments) {
    const int last = arguments.integer(3, badCut), first = arguments.integer(2, badCut);
    const std::string text = arguments.text(1, badCut);
    if (first < 0 || last < first || std::cmp_greater(first, text.size()))
        return arguments.give("");
    arguments.give(text.substr(static_cast<size_t>(first), static_cast<size_t>(last - first) + 1));
}

void word(const Arguments& arguments) {
    const int wanted = arguments.integer(2, badCut);
    const std::string text = arguments.text(1, badCut);
    const auto words = textTokens(text, " \t\r\n");
    const bool isThere = wanted >= 0 && wanted < std::ssize(words);
    arguments.give(isThere ? words[static_cast<size_t>(wanted)] : "");
}

void toNumber(const Arguments& arguments) { arguments.give(textLeadingInt(arguments.name(1))); }
void length(const Arguments& arguments) {
    arguments.give(static_cast<int>(arguments.name(1).size()));
}

// --- Questions to the player --------------------------------------------------------------------

std::optional<std::string> ask(const Arguments& arguments) {
    constexpr int longest = 24;
    const std::string prompt = arguments.text(1);
    const OutsideScripts outside;
    std::string answer;
    if (winsysStringDialog(answer, longest, prompt, 10, 10) != 0) return {};
    return answer;
}

void askText(const Arguments& arguments) {
    if (const auto answer = ask(arguments)) arguments.give(*answer);
}
void askNumber(const Arguments& arguments) {
    arguments.give(textLeadingInt(ask(arguments).value_or("")));
}

void askShipClass(const Arguments& arguments) {
    const OutsideScripts outside;
    if (const ShipClass* const chosen = debugAskShipClass(10, 250)) arguments.give(chosen->name);
}

void askLater(const Arguments& arguments) {
    const int procedure = arguments.integer(3, "Invalid arg 3 to getStringFromUser");
    const int longest = arguments.integer(2, "Invalid arg 2 to getStringFromUser");
    debugSetTypedLine(arguments.text(1, "Invalid arg 1 to getStringFromUser"), longest);
    typedLineSetHandler({arguments.program(), procedure});
}

// --- Chance and time ----------------------------------------------------------------------------

// Words count as numbers of base 36, each with a weight of its own.
uint32_t seedFromText(const std::string& text) {
    uint32_t sum = 0, weight = 1;
    for (const char* at = text.c_str(); *at;) {
        char* end;
        const long long number = std::strtoll(at, &end, 36);
        const bool fits = number >= -0xFFFFFFFFll && number <= 0xFFFFFFFFll;
        sum += (fits ? static_cast<uint32_t>(number) : 0xFFFFFFFFu) * weight;
        at = end;
        if (!*at) break;
        sum += static_cast<uint32_t>(static_cast<signed char>(*at++));
        ++weight;
    }
    return sum;
}

void seed(const Arguments& arguments) {
    const auto text = textOrInt(arguments, 1, "Invalid arg type given to srand");
    randSetSeed(text ? seedFromText(*text) : arguments[1].payload);
}

void roll(const Arguments& arguments) {
    const int sides = arguments.integer(1, "Invalid arg given to op_random.");
    if (sides == 0) return interpretError("op_random:  this isn't a valid choice (%d).", sides);
    arguments.give(static_cast<uint32_t>(randNext()) % static_cast<uint32_t>(sides) + 1);
}

void timerStart(const Arguments&) { timer->startSecond = tickCount64() / 1000; }
void timerElapsed(const Arguments& arguments) {
    arguments.give(static_cast<int>(tickCount64() / 1000 - timer->startSecond));
}

// --- Exported variables -------------------------------------------------------------------------

GamePath savegame(const Arguments& arguments) {
    if (!arguments[1].isInt()) interpretError("Invalid arg1 passed %s.", arguments.builtin());
    return mainResolvePath(textFormat("saveg%02d.sav", arguments.payload(1)));
}

void saveExports(const Arguments& arguments) {
    const GamePath path = savegame(arguments);
    const OutsideScripts outside;
    DbFilePtr file = fileOpen(path, "wb");
    if (file && exportSave(file) && dbfClose(file.release()) == 0) return;
    ++exportSaveFailures();
    winsysFatalMessage(path.text() + " could not be saved.");
}

void loadExports(const Arguments& arguments) {
    const GamePath path = savegame(arguments);
    const OutsideScripts outside;
    const DbFilePtr file = fileOpen(path, "rb");
    if (!file)
        winsysFatalMessage("This savegame's file is missing. Please load another one.");
    else if (!exportLoad(file))
        winsysFatalMessage("This savegame is damaged. Please load another one.");
}

// A row is "name:kind:value".
void storeRow(std::string_view row) {
    const size_t first = row.find(':'), second = row.find(':', first + 1);
    if (first == row.npos || second == row.npos) return;
    const std::string_view kind = row.substr(first + 1, second - first - 1);
    std::string_view text = row.substr(second + 1);
    ExportValue value;
    if (textEqualNoCase(kind, "INT")) {
        value = {tagInt, static_cast<uint32_t>(textLeadingInt(text)), {}};
    } else if (textEqualNoCase(kind, "FLOAT")) {
        value = {tagFloat, std::bit_cast<uint32_t>(float(textLeadingDouble(text))), {}};
    } else if (textEqualNoCase(kind, "STR")) {
        if (text.size() >= 2 && text.starts_with('\'') && text.ends_with('\''))
            text = text.substr(1, text.size() - 2);
        value = {tagStaticString, 0, std::string(text)};
    } else {
        return;
    }
    exportStoreVariableByTag(row.substr(0, first), value);
}

void editExports(const Arguments&) {
    constexpr int editorFont = 100, roomToGrow = 32;
    const std::vector<std::string> rows = exportGetVariableList();
    if (rows.empty()) return;
    const OutsideScripts outside;
    fontSelect(editorFont);
    const auto edit = [](std::span<const std::string> items, int index) {
        std::string row = items[static_cast<size_t>(index)];
        const int longest = static_cast<int>(row.size()) + roomToGrow;
        if (winsysStringDialog(row, longest, "", 10, 10) == 0) storeRow(row);
    };
    winsysListDialog("ExportedVars Name:Tag:Val", rows, edit, 10, 10, colorMessage);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80F8, "iogetfilelistship", 0, result, askShipClass,
     "() the ship class that the player picks from a list, or 0"},
    {0x80F9, "iogetstr", 1, result, askText,
     "(prompt) asks the player for a text; 0 when he cancels"},
    {0x80FA, "iogetint", 1, result, askNumber,
     "(prompt) asks the player for a number; 0 when he cancels"},
    {0x80FC, "srand", 1, none, seed, "(number or text) seeds the game's random numbers"},
    {0x80FD, "op_random", 1, result, roll, "(n) a random number from 1 to n"},
    {0x8101, "timerstart", 0, none, timerStart, "() starts the stopwatch, which runs in real time"},
    {0x8102, "timerelapsed", 0, result, timerElapsed, "() the stopwatch's whole seconds"},
    {0x8103, "filewrite", 2, none, fileWrite,
     "(file, text or number) appends to a file, without a line end"},
    {0x8147, "saveexports", 1, none, saveExports, "(slot) saves the exported variables"},
    {0x8148, "loadexports", 1, none, loadExports, "(slot) loads the exported variables"},
    {0x814A, "op_doediexports", 0, none, editExports,
     "() lets the player edit the exported variables"},
    {0x814D, "readlnfile", 2, result, readLine,
     "(file, key or 0) the line after the key's, or the first; 0 without one"},
    {0x814F, "atoi", 1, result, toNumber,
     "(text) the number that it begins with; 0 for what isn't a text"},
    {0x8173, "arrayadd", 2, result, addElement, "(array, text) appends; the new index, or -1"},
    {0x8174, "arraysetelement", 3, none, setElement, "(array, index, text) replaces an element"},
    {0x8175, "arrayclear", 1, none, clearArray, "(array) takes all elements out"},
    {0x8176, "arrayfreeall", 0, none, freeAllArrays, "() frees every array"},
    {0x8177, "arraynew", 0, result, newArray, "() a new array of texts"},
    {0x8178, "arrayquery", 2, result, getElement, "(array, index) the element, or 0"},
    {0x8179, "arrayfree", 1, none, freeArray, "(array) frees it"},
    {0x817A, "arraygetnumelements", 1, result, countElements, "(array) how many elements it has"},
    {0x818D, "strlen", 1, result, length, "(text) its length"},
    {0x820D, "getSubString", 3, result, subString,
     "(text, first, last) these letters, counted from 0"},
    {0x820E, "getWord", 2, result, word, "(text, n) a word, counted from 0"},
    {0x820F, "getStringFromUser", 3, none, askLater,
     "(prompt, length, procedure) asks for a line and hands it to the procedure"},
    {0x8210, "getLineFromFile", 2, result, numberedLine,
     "(file, n) a line, counted from 1, or \"EOF\""},
};

}  // namespace

std::span<const BuiltinRow> textBuiltins() { return rows; }
