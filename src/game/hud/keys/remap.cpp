#include "game/hud/keys/remap.h"

#include "game/frontend/options/reservedkeys.h"
#include "game/hud/keys/keycodes.h"

#include <algorithm>
#include <span>
#include <utility>

namespace {

constexpr const char* nameless = "???";

using Name = std::pair<int, const char*>;
constexpr Name asciiNames[] = {
    {1, "CRLA"},   {26, "CRLZ"},  {9, "TAB"},    {13, "ENTER"}, {27, "ESC"},   {32, "SP"},
    {127, "DEL"},  {315, "F1"},   {316, "F2"},   {317, "F3"},   {318, "F4"},   {319, "F5"},
    {320, "F6"},   {321, "F7"},   {322, "F8"},   {323, "F9"},   {324, "F10"},  {389, "F11"},
    {390, "F12"},  {327, "HOME"}, {328, "UP"},   {329, "PGUP"}, {331, "LEFT"}, {332, "PAD5"},
    {333, "RGT"},  {335, "END"},  {336, "DOWN"}, {337, "PGDN"}, {338, "INS"},  {339, "DEL"},
    {512, "PAD0"}, {513, "PAD1"}, {514, "PAD2"}, {515, "PAD3"}, {516, "PAD4"}, {517, "PAD6"},
    {518, "PAD7"}, {519, "PAD8"}, {520, "PAD9"}, {521, "PAD."}, {522, "PADe"}, {523, "PAD+"},
    {524, "PAD-"}, {525, "PAD*"}, {526, "PAD/"}, {527, "ALT"},  {528, "CTRL"},
};
constexpr Name directNames[] = {
    {29, "CTRL"},  {157, "CTRL"}, {56, "ALT"},  {184, "ALT"},  {55, "PAD*"}, {71, "PAD7"},
    {72, "PAD8"},  {73, "PAD9"},  {74, "PAD-"}, {78, "PAD+"},  {75, "PAD4"}, {76, "PAD5"},
    {77, "PAD6"},  {79, "PAD1"},  {80, "PAD2"}, {81, "PAD3"},  {82, "PAD0"}, {83, "PAD."},
    {156, "PADe"}, {181, "PAD/"}, {200, "UP"},  {203, "LEFT"}, {205, "RGT"}, {208, "DOWN"},
    {210, "INS"},  {211, "DEL"},
};
constexpr const char* joystickNames[] = {"JOY1", "JOY2", "JOY3", "JOY4", "HATU", "HATR",
                                         "HATD", "HATL", "JOY5", "JOY6", "JOY7", "JOY8"};

std::string nameIn(std::span<const Name> names, int firstJoystickInput, int key) {
    if (key >= firstJoystickInput && key - firstJoystickInput < std::ssize(joystickNames))
        return joystickNames[key - firstJoystickInput];
    const auto found = std::ranges::find(names, key, &Name::first);
    return found == names.end() ? nameless : found->second;
}

// A key that has no name in one numbering may have one in the other.
std::string typedName(int code) {
    const std::string name = keyAsciiName(code);
    return name == nameless ? keyDirectName(keyCodeToScan(code)) : name;
}
std::string heldName(int scan) {
    const std::string name = keyDirectName(scan);
    return name == nameless ? keyAsciiName(keyScanToAscii(scan)) : name;
}

void sortByGroups(std::vector<KeyBindingEntry>& entries) {
    size_t place = 0;
    for (const KeyGroup& group : keyGroups())
        for (const int row : group.rows) {
            if (place == entries.size()) return;
            for (KeyBindingEntry& entry : entries)
                if (entry.row == row) std::swap(entry, entries[place]);
            ++place;
        }
}

int* entryOf(KeyList& list, int key) {
    return key >= 0 && key < std::ssize(list) ? &list[static_cast<size_t>(key)] : nullptr;
}

// In another list, the function on the chosen key makes way too. Tells whether there was one.
bool makeWay(KeyList& list, int chosenKey, int oldKey) {
    int* const chosen = entryOf(list, chosenKey);
    if (!chosen || *chosen == -1) return false;
    if (int* const old = entryOf(list, oldKey)) std::swap(*chosen, *old);
    return true;
}

int codeOfScan(int scan) { return keyScanToAscii(scan) == 0 ? -1 : keyScanToAscii(scan); }

void noteList(int row, KeyListKind list) {
    if (row != -1) keyFunction(row).list = list;
}

KeyList& listOf(KeyLists& lists, KeyListKind kind) {
    return kind == KeyListKind::ascii    ? lists.ascii
           : kind == KeyListKind::direct ? lists.direct
                                         : lists.shift;
}

}  // namespace

std::string keyAsciiName(int code) {
    if (code >= '!' && code <= '~') return std::string(1, static_cast<char>(code));
    return nameIn(asciiNames, 529, code);
}

std::string keyDirectName(int scan) { return nameIn(directNames, 256, scan); }

std::vector<KeyBindingEntry> keyDumpLists(const KeyLists& lists) {
    std::vector<KeyBindingEntry> entries;
    const auto add = [&](const KeyList& list, const char* prefix, std::string (*nameOf)(int)) {
        for (int key = 0; key < std::ssize(list); ++key) {
            const int row = list[static_cast<size_t>(key)];
            if (row < 0 || row >= keyFunctionCount || keyFunction(row).name.empty()) continue;
            if (&list == &lists.ascii && optionsKeyIsReserved(key)) continue;
            entries.push_back(
                {keyFunction(row).name, prefix + nameOf(key), keyFunction(row).list, key, row});
        }
    };
    add(lists.ascii, "", typedName);
    add(lists.direct, "", heldName);
    add(lists.shift, "<S>", heldName);
    sortByGroups(entries);
    return entries;
}

bool keyRemapFunction(ChosenKey key, int row, KeyListKind from, KeyLists& lists) {
    if (from < KeyListKind::ascii || from > KeyListKind::shift || row < 0) return false;
    const bool typed = from == KeyListKind::ascii;
    const KeyListKind held = key.shift ? KeyListKind::shift : KeyListKind::direct;
    KeyList &own = listOf(lists, from), &target = typed ? own : listOf(lists, held);
    const auto old = std::find(own.rbegin(), own.rend(), row);
    int* const chosen = entryOf(target, typed ? key.code : key.scan);
    if (old == own.rend() || !chosen) return false;
    const int oldKey = static_cast<int>(own.rend() - old) - 1;

    const bool wasFree = *chosen == -1;
    std::swap(*old, *chosen);
    if (typed) {
        if (wasFree) makeWay(listOf(lists, held), key.scan, keyCodeToScan(oldKey));
        return true;
    }
    const bool madeWay = wasFree && makeWay(lists.ascii, key.code, codeOfScan(oldKey));
    if (held == from) return true;
    // The typed function has gone to the old key with Shift as it is now held, and what lay there
    // makes way in its turn. On one and the same key, that is the function itself: it stays.
    if (madeWay && oldKey != key.scan) *old = std::exchange(*entryOf(target, oldKey), -1);
    noteList(row, held);
    noteList(*old, from);
    return true;
}
