#include "Wbx/keyboard.h"

#include "base/state.h"
#include "platform/clock.h"
#include "platform/window.h"
#include "Wbx/dinput.h"
#include "Wbx/input.h"
#include "Wbx/record.h"

#include <algorithm>
#include <array>
#include <deque>
#include <iterator>
#include <numeric>
#include <span>

namespace {

constexpr int none = -1;

// What a key gives alone, with Shift, the left Alt, the right Alt and Ctrl. Codes from 128 to 255
// are characters of Windows-1252.
enum Column { plain, shifted, leftAlt, rightAlt, control, columnCount };
using KeyCodes = std::array<int16_t, columnCount>;
using KeyTable = std::array<KeyCodes, 256>;
struct KeyRow {
    uint8_t key;
    KeyCodes codes;
};

constexpr std::string_view letterRows[] = {"qwertyuiop", "asdfghjkl", "zxcvbnm"};
constexpr int firstLetterKeys[] = {0x10, 0x1E, 0x2C};

constexpr KeyRow englishRows[] = {
    {0x01, {27, 27, 27, 27, 27}},
    {0x02, {'1', '!', none, none, none}},
    {0x03, {'2', '@', none, none, none}},
    {0x04, {'3', '#', none, none, none}},
    {0x05, {'4', '$', none, none, none}},
    {0x06, {'5', '%', none, none, none}},
    {0x07, {'6', '^', none, none, none}},
    {0x08, {'7', '&', none, none, none}},
    {0x09, {'8', '*', none, none, none}},
    {0x0A, {'9', '(', none, none, none}},
    {0x0B, {'0', ')', none, none, none}},
    {0x0C, {'-', '_', none, none, none}},
    {0x0D, {'=', '+', none, none, none}},
    {0x0E, {8, 8, 8, 8, 127}},
    {0x0F, {9, 9, 9, 9, 9}},
    {0x1A, {'[', '{', none, none, none}},
    {0x1B, {']', '}', none, none, none}},
    {0x1C, {13, 13, 13, 13, 10}},
    {0x27, {';', ':', none, none, none}},
    {0x28, {'\'', '"', none, none, none}},
    {0x29, {'`', '~', none, none, none}},
    {0x2B, {'\\', '|', none, none, 192}},
    {0x33, {',', '<', none, none, none}},
    {0x34, {'.', '>', none, none, none}},
    {0x35, {'/', '?', none, none, none}},
    {0x37, {'*', '*', none, none, none}},
    {0x39, {' ', ' ', ' ', ' ', ' '}},
    {0x47, {0x147, '7', 0x197, 0x197, 0x177}},
    {0x48, {0x148, '8', 0x198, 0x198, 0x18D}},
    {0x49, {0x149, '9', 0x199, 0x199, 0x184}},
    {0x4A, {'-', '-', none, none, none}},
    {0x4B, {0x14B, '4', 0x19B, 0x19B, 0x173}},
    {0x4C, {0x14C, '5', 0x270F, 0x270F, 0x18F}},
    {0x4D, {0x14D, '6', 0x19D, 0x19D, 0x174}},
    {0x4E, {'+', '+', none, none, none}},
    {0x4F, {0x14F, '1', 0x19F, 0x19F, 0x175}},
    {0x50, {0x150, '2', 0x1A0, 0x1A0, 0x191}},
    {0x51, {0x151, '3', 0x1A1, 0x1A1, 0x176}},
    {0x52, {0x152, '0', 0x1A2, 0x1A2, 0x192}},
    {0x53, {0x153, '.', none, 0x1A3, 0x193}},
    {0x57, {0x185, 0x187, 0x18B, 0x18B, 0x189}},
    {0x58, {0x186, 0x188, 0x18C, 0x18C, 0x18A}},
    {0x9C, {13, 13, none, none, none}},
    {0xB5, {'/', '/', none, none, 3}},
    {0xC7, {0x147, 0x147, 0x197, 0x197, 0x177}},
    {0xC8, {0x148, 0x148, 0x198, 0x198, 0x18D}},
    {0xC9, {0x149, 0x149, 0x199, 0x199, 0x184}},
    {0xCB, {0x14B, 0x14B, 0x19B, 0x19B, 0x173}},
    {0xCD, {0x14D, 0x14D, 0x19D, 0x19D, 0x174}},
    {0xCF, {0x14F, 0x14F, 0x19F, 0x19F, 0x175}},
    {0xD0, {0x150, 0x150, 0x1A0, 0x1A0, 0x191}},
    {0xD1, {0x151, 0x151, 0x1A1, 0x1A1, 0x176}},
    {0xD2, {0x152, 0x152, 0x1A2, 0x1A2, 0x192}},
    {0xD3, {0x153, 0x153, 0x1A3, 0x1A3, 0x193}},
};

constexpr KeyRow frenchRows[] = {
    {0x02, {'&', '1', none, none, none}}, {0x03, {233, '2', none, '~', none}},
    {0x04, {'"', '3', none, '#', none}},  {0x05, {'\'', '4', none, '{', none}},
    {0x06, {'(', '5', none, '[', none}},  {0x07, {'-', '6', none, '|', none}},
    {0x08, {232, '7', none, '`', none}},  {0x09, {'_', '8', none, '\\', none}},
    {0x0A, {231, '9', none, 136, none}},  {0x0B, {224, '0', none, '@', none}},
    {0x0C, {')', 176, none, ']', none}},  {0x0D, {'=', '+', none, '}', none}},
    {0x10, {'a', 'A', 0x11E, 0x11E, 1}},  {0x11, {'z', 'Z', 0x12C, 0x12C, 26}},
    {0x1A, {136, 168, none, none, none}}, {0x1B, {'$', 163, none, 164, none}},
    {0x1E, {'q', 'Q', 0x110, 0x110, 17}}, {0x27, {'m', 'M', 0x132, 0x132, 13}},
    {0x28, {249, '%', none, none, none}}, {0x29, {178, none, none, none, none}},
    {0x2B, {'*', 181, none, none, none}}, {0x2C, {'w', 'W', 0x111, 0x111, 23}},
    {0x32, {',', '?', none, none, none}}, {0x33, {';', '.', none, none, none}},
    {0x34, {':', '/', none, none, none}}, {0x35, {'!', 167, none, none, none}},
    {0x56, {'<', '>', none, none, none}},
};

// Beside the French ones.
constexpr KeyRow belgianRows[] = {
    {0x02, {'&', '1', none, '|', none}},   {0x03, {233, '2', none, '@', none}},
    {0x05, {'\'', '4', none, none, none}}, {0x06, {'(', '5', none, none, none}},
    {0x07, {167, '6', none, '^', none}},   {0x08, {232, '7', none, none, none}},
    {0x09, {'!', '8', none, none, none}},  {0x0A, {231, '9', none, '{', none}},
    {0x0B, {224, '0', none, '}', none}},   {0x0C, {')', 176, none, none, none}},
    {0x0D, {'-', '_', none, none, none}},  {0x1A, {136, 168, none, '[', none}},
    {0x1B, {'$', '*', none, ']', none}},   {0x29, {178, 179, none, none, none}},
    {0x2B, {181, 163, none, '`', none}},   {0x35, {'=', '+', none, '~', none}},
    {0x56, {'<', '>', none, '\\', none}},
};

constexpr KeyRow germanRows[] = {
    {0x03, {'2', '"', none, 178, none}},   {0x04, {'3', 167, none, 179, none}},
    {0x07, {'6', '&', none, none, none}},  {0x08, {'7', '/', none, '{', none}},
    {0x09, {'8', '(', none, '[', none}},   {0x0A, {'9', ')', none, ']', none}},
    {0x0B, {'0', '=', none, '}', none}},   {0x0C, {223, '?', none, '\\', none}},
    {0x0D, {180, '`', none, none, none}},  {0x10, {'q', 'Q', 0x110, '@', 17}},
    {0x15, {'z', 'Z', 0x12C, 0x12C, 26}},  {0x1A, {252, 220, none, none, none}},
    {0x1B, {'+', '*', none, '~', none}},   {0x27, {246, 214, none, none, none}},
    {0x28, {228, 196, none, none, none}},  {0x29, {136, 186, none, none, none}},
    {0x2B, {'#', '\'', none, none, none}}, {0x2C, {'y', 'Y', 0x115, 0x115, 25}},
    {0x32, {'m', 'M', 0x132, 181, 13}},    {0x33, {',', ';', none, none, none}},
    {0x34, {'.', ':', none, none, none}},  {0x35, {'-', '_', none, none, none}},
    {0x37, {'*', '*', none, none, none}},  {0x53, {0x153, ',', none, 0x1A3, 0x193}},
    {0x56, {'<', '>', none, '|', none}},   {0xB5, {'/', '/', none, none, 3}},
};

constexpr KeyRow italianRows[] = {
    {0x00, {'`', '~', none, none, none}},  {0x03, {'2', '"', none, none, none}},
    {0x04, {'3', 163, none, none, none}},  {0x07, {'6', '&', none, none, none}},
    {0x08, {'7', '/', none, none, none}},  {0x09, {'8', '(', none, none, none}},
    {0x0A, {'9', ')', none, none, none}},  {0x0B, {'0', '=', none, none, none}},
    {0x0C, {'\'', '?', none, none, none}}, {0x0D, {236, '^', none, none, none}},
    {0x1A, {232, 233, none, '[', none}},   {0x1B, {'+', '*', none, ']', none}},
    {0x27, {242, 231, none, '@', none}},   {0x28, {224, 176, none, '#', none}},
    {0x29, {'\\', '|', none, none, none}}, {0x2B, {249, 167, none, none, none}},
    {0x33, {',', ';', none, none, none}},  {0x34, {'.', ':', none, none, none}},
    {0x35, {'-', '_', none, none, none}},  {0x56, {'<', '>', none, none, none}},
};

constexpr KeyRow spanishRows[] = {
    {0x00, {'`', '~', none, none, none}}, {0x02, {'1', '!', none, '|', none}},
    {0x03, {'2', '"', none, '@', none}},  {0x04, {'3', 183, none, '#', none}},
    {0x07, {'6', '&', none, 172, none}},  {0x08, {'7', '/', none, none, none}},
    {0x09, {'8', '(', none, none, none}}, {0x0A, {'9', ')', none, none, none}},
    {0x0B, {'0', '=', none, none, none}}, {0x0C, {'\'', '?', none, none, none}},
    {0x0D, {161, 191, none, none, none}}, {0x1A, {'`', '^', none, '[', none}},
    {0x1B, {'+', '*', none, ']', none}},  {0x27, {241, 209, none, none, none}},
    {0x28, {168, 180, none, '{', none}},  {0x29, {176, 170, none, '\\', none}},
    {0x2B, {231, 199, none, '}', none}},  {0x33, {',', ';', none, none, none}},
    {0x34, {'.', ':', none, none, none}}, {0x35, {'-', '_', none, none, none}},
    {0x56, {'<', '>', none, none, none}},
};

// A dead key waits for the next one and puts its accent on a vowel.
enum Accent { circumflex, diaeresis, acute, grave, noAccent };
constexpr uint8_t accented[][2][5] = {
    {{226, 234, 238, 244, 251}, {194, 202, 206, 212, 219}},
    {{228, 235, 239, 246, 252}, {196, 203, 207, 214, 220}},
    {{225, 233, 237, 243, 250}, {193, 201, 205, 211, 218}},
    {{224, 232, 236, 242, 249}, {192, 200, 204, 210, 217}},
};
struct DeadKey {
    uint8_t key;
    Accent accent, shiftedAccent;
};
constexpr DeadKey frenchDeadKeys[] = {{0x1A, circumflex, diaeresis}};
constexpr DeadKey germanDeadKeys[] = {{0x0D, acute, grave}, {0x29, circumflex, noAccent}};
constexpr DeadKey spanishDeadKeys[] = {{0x1A, grave, circumflex}, {0x28, acute, diaeresis}};

struct Layout {
    std::span<const KeyRow> rows;  // beside the English ones
    std::span<const DeadKey> deadKeys;
    bool capsShiftsAll;  // as on a typewriter; otherwise Caps Lock turns Shift round for letters
    uint8_t keyOfA = 0x1E;
    std::span<const KeyRow> variant = {};  // beside both
};
constexpr int belgian = kbLayoutCount;  // only for what the player types
const Layout layouts[kbLayoutCount + 1] = {
    {{}, {}, false},
    {frenchRows, frenchDeadKeys, true, 0x10},
    {germanRows, germanDeadKeys, true},
    {italianRows, {}, false},
    {spanishRows, spanishDeadKeys, true},
    {frenchRows, frenchDeadKeys, true, 0x10, belgianRows},
};

enum Modifier : uint16_t {
    capsOn = 0x001,
    numOn = 0x002,
    scrollOn = 0x004,
    leftShiftHeld = 0x008,
    rightShiftHeld = 0x010,
    leftAltHeld = 0x020,
    rightAltHeld = 0x040,
    leftCtrlHeld = 0x080,
    rightCtrlHeld = 0x100,
    anyShift = leftShiftHeld | rightShiftHeld,
    anyAlt = leftAltHeld | rightAltHeld,
    anyCtrl = leftCtrlHeld | rightCtrlHeld,
};
constexpr uint8_t keyLeftShift = 0x2A, keyRightShift = 0x36, keyLeftCtrl = 0x1D,
                  keyRightCtrl = 0x9D, keyBreak = 0xC6;
constexpr std::pair<uint8_t, Modifier> heldModifiers[] = {
    {keyLeftShift, leftShiftHeld}, {keyRightShift, rightShiftHeld}, {0x38, leftAltHeld},
    {0xB8, rightAltHeld},          {keyLeftCtrl, leftCtrlHeld},     {keyRightCtrl, rightCtrlHeld},
};

struct QueuedKey {
    uint8_t key;
    uint16_t modifiers;
    bool repeated;
};
constexpr size_t queueSize = 63;

enum HeldState : uint8_t { up, down, repeating };

struct Repeat {
    bool isDown = false, hasRepeated = false;
    uint32_t since = 0;
};

struct Keyboard {
    bool running = false;
    std::array<HeldState, 256> held{};
    int keysDown = 0;
    uint8_t prefix = 0;
    uint16_t locks = 0;
    std::deque<QueuedKey> queue;
    int repeatedCode = none;  // what was taken last, if its key had been down before
    int layout = kbEnglish;
    int layoutInUse = kbEnglish;  // another one while a text field listens
    bool types = false;
    bool (*hasOwnUse)(int key) = nullptr;
    KeyTable table;
    bool suspended = false, dropKeypad = false, ignoreNumLock = false;
    uint32_t lastKeyTime = 0;
    std::array<Repeat, 256> repeats;
    std::array<uint8_t, 256> meant{};  // the key that each place stood for when it went down
    uint32_t repeatDelay = 500, repeatRate = 80;
    bool hookInstalled = false;
};
ProgramState<Keyboard> keyboard;

bool isIn(std::initializer_list<uint8_t> keys, uint8_t key) {
    return std::ranges::find(keys, key) != keys.end();
}

KeyTable tableOf(const Layout& layout) {
    KeyTable table;
    table.fill({none, none, none, none, none});
    for (size_t row = 0; row < std::size(letterRows); ++row) {
        int key = firstLetterKeys[row];
        for (const char letter : letterRows[row]) {
            const auto alt = static_cast<int16_t>(0x100 + key);
            table[static_cast<size_t>(key++)] = {letter, static_cast<int16_t>(letter - 32), alt,
                                                 alt, static_cast<int16_t>(letter - 'a' + 1)};
        }
    }
    for (int16_t i = 0; i < 10; ++i)  // F1 to F10
        table[static_cast<size_t>(0x3B + i)] = {
            static_cast<int16_t>(0x13B + i), static_cast<int16_t>(0x154 + i),
            static_cast<int16_t>(0x168 + i), static_cast<int16_t>(0x168 + i),
            static_cast<int16_t>(0x15E + i)};
    using Rows = std::span<const KeyRow>;
    for (const Rows rows : {Rows(englishRows), layout.rows, layout.variant})
        for (const KeyRow& row : rows) table[row.key] = row.codes;
    return table;
}

void useLayout(int layout) {
    keyboard->layoutInUse = layout;
    keyboard->table = tableOf(layouts[layout]);
}

// Of the player's keyboard, by the letters on it. Others of the same kind differ in a few signs.
int playersLayout() {
    DirectInput& input = DirectInput::get();
    const int besideL = input.signAt(0x27);
    if (input.signAt(0x10) == 'a') return input.signAt(0x0D) == '-' ? belgian : kbFrench;
    if (besideL == 246 && input.signAt(0x15) == 'z') return kbGerman;
    return besideL == 242 ? kbItalian : besideL == 241 ? kbSpanish : kbEnglish;
}

bool isLetter(int sign) { return sign >= 'a' && sign <= 'z'; }

// What stands on the player's key at this place. Keyboards of another script have signs in the
// place of some letters, as on the Greek Q, and Latin letters beside them.
int signOnKey(uint8_t place) {
    constexpr uint8_t firstLetter = 0x10, lastLetter = 0x35;
    DirectInput& input = DirectInput::get();
    bool isLatin = !isLetter(keyboard->table[place][plain]);
    for (uint8_t other = firstLetter; !isLatin && other <= lastLetter; ++other)
        isLatin = isLetter(input.signAt(other));
    return isLatin ? input.signAt(place) : 0;
}

// By the places of the player's keyboard: the key of the English layout that he means with each.
// Where another place has a key's sign, the two change over, so that no key gets lost. In a text
// both write it: the Turkish dotless i, which the fonts lack, is better an i than an apostrophe.
std::array<uint8_t, 256> meantKeys() {
    constexpr uint8_t minus = 0x0C, slash = 0x35;  // digits before them, the keypad behind
    constexpr uint8_t besideShift = 0x56;          // a key that English keyboards lack
    std::array<uint8_t, 256> keys;
    std::iota(keys.begin(), keys.end(), uint8_t{0});
    if (keyboard->layoutInUse != kbEnglish) return keys;
    for (uint8_t place = besideShift; place >= minus; --place) {
        const int sign = signOnKey(place);
        for (uint8_t key = minus; sign != 0 && key <= slash; ++key) {
            if (keyboard->table[key][plain] != sign) continue;
            if (place == besideShift || keyboard->types)
                keys[place] = key;
            else if (place <= slash)
                std::swap(keys[place], *std::ranges::find(keys, key));
        }
    }
    return keys;
}

bool hasOwnUse(uint8_t key) {
    return !keyboard->types && keyboard->hasOwnUse && keyboard->hasOwnUse(key);
}

void forgetKeys() {
    keyboard->held.fill(up);
    keyboard->keysDown = 0;
    keyboard->queue.clear();
}

bool isKeypadDigit(uint8_t key) { return key >= 0x47 && key <= 0x53 && key != 0x4A && key != 0x4E; }

void turnShiftRound(uint16_t& modifiers) {
    modifiers = static_cast<uint16_t>(modifiers & anyShift ? modifiers & ~anyShift
                                                           : modifiers | leftShiftHeld);
}

int translateNext() {
    QueuedKey entry = keyboard->queue.front();
    keyboard->queue.pop_front();
    const bool isDigit = isKeypadDigit(entry.key);
    if (keyboard->dropKeypad && (isDigit || isIn({0xB5, 0x37, 0x4A, 0x4E, 0x9C}, entry.key)))
        return none;
    if (isDigit && (entry.modifiers & numOn) && !(entry.modifiers & anyAlt))
        turnShiftRound(entry.modifiers);

    Column column = plain;
    if (entry.modifiers & anyCtrl)
        column = control;
    else if (entry.modifiers & leftAltHeld)
        column = leftAlt;
    else if (entry.modifiers & rightAltHeld)
        column = rightAlt;
    else if (entry.modifiers & anyShift)
        column = shifted;
    const int code = keyboard->table[entry.key][column];
    keyboard->repeatedCode = entry.repeated ? code : none;
    return code;
}

void applyCapsLock(QueuedKey& entry) {
    if (!(entry.modifiers & capsOn)) return;
    const int character = keyboard->table[entry.key][plain];
    if (layouts[keyboard->layoutInUse].capsShiftsAll)
        entry.modifiers |= leftShiftHeld;
    else if (character >= 'a' && character <= 'z')
        turnShiftRound(entry.modifiers);
}

Accent accentOf(const QueuedKey& entry) {
    // With Alt or Ctrl the key has another meaning, such as a bracket.
    if (entry.modifiers & (anyAlt | anyCtrl)) return noAccent;
    for (const DeadKey& dead : layouts[keyboard->layoutInUse].deadKeys)
        if (dead.key == entry.key)
            return entry.modifiers & anyShift ? dead.shiftedAccent : dead.accent;
    return noAccent;
}

// The accented letter, or none: the dead key then waits, or stands for itself when `alone` is set.
int composeAccent(Accent accent, bool& alone) {
    auto& queue = keyboard->queue;
    size_t next = 1;
    while (next < queue.size() && isIn({keyLeftShift, keyRightShift}, queue[next].key)) ++next;
    if (next >= queue.size()) return none;
    // A Shift that has been held since the dead key belongs to that key alone.
    if (next == 1) queue[next].modifiers &= static_cast<uint16_t>(~anyShift);
    const uint8_t vowels[] = {layouts[keyboard->layoutInUse].keyOfA, 0x12, 0x17, 0x18, 0x16};
    const auto vowel = std::ranges::find(vowels, queue[next].key);
    if (vowel == std::end(vowels)) {
        alone = true;
        return none;
    }
    const bool capital = queue[next].modifiers & anyShift;
    queue.erase(queue.begin(), queue.begin() + static_cast<ptrdiff_t>(next) + 1);
    return accented[accent][capital][vowel - std::begin(vowels)];
}

}  // namespace

int kbInit() {
    if (keyboard->running) return -1;
    keyboard->running = true;
    forgetKeys();
    dinputFlushKeyboard();
    kbResetRepeat();
    constexpr std::pair<LockKey, Modifier> locks[] = {
        {LockKey::caps, capsOn}, {LockKey::num, numOn}, {LockKey::scroll, scrollOn}};
    for (const auto& [key, modifier] : locks)
        if (DirectInput::get().lockIsOn(key)) keyboard->locks |= modifier;
    kbSetLayout(kbEnglish);
    kbResetIdleTime();
    return 0;
}

int kbExit() { return std::exchange(keyboard->running, false); }

void kbFlush() {
    if (keyboard->running) forgetKeys();
    dinputFlushKeyboard();
    kbResetRepeat();
}

void kbFlushBut(bool (*goesOn)(int key)) {
    // The keys that go on may have come up meanwhile.
    for (KeyChange change; dinputReadKey(change);) kbDirectInputKey(change);
    keyboard->queue.clear();
    for (size_t code = 0; code < keyboard->meant.size(); ++code) {
        const uint8_t key = keyboard->meant[code];
        if (goesOn(key)) continue;
        // After a text two places can stand for one key.
        keyboard->repeats[code] = {};
        if (!kbIsKeyHeld(key)) continue;
        keyboard->held[key] = up;
        --keyboard->keysDown;
    }
}

void kbWaitForKey() {
    if (!keyboard->running) return;
    kbFlush();
    while (keyboard->keysDown == 0 && !inputQuitRequested()) {
        inputPumpMessages();
        frameWait();
    }
    kbFlush();
}

int kbGetKey() {
    if (!keyboard->running || keyboard->queue.empty()) return none;
    QueuedKey& oldest = keyboard->queue.front();
    applyCapsLock(oldest);
    if (const Accent accent = accentOf(oldest); accent != noAccent) {
        bool alone = false;
        const int letter = composeAccent(accent, alone);
        if (!alone) return letter;
    }
    return translateNext();
}

void kbSetLayout(int layout) {
    if (layout < 0 || layout >= kbLayoutCount) return;
    keyboard->layout = layout;
    useLayout(layout);
}
int kbGetLayout() { return keyboard->layout; }

void kbTypeText(bool on) {
    keyboard->types = on;
    const int wanted = on && keyboard->layout == kbEnglish ? playersLayout() : keyboard->layout;
    if (wanted != keyboard->layoutInUse) useLayout(wanted);
}

void kbSetTestOfOwnUse(bool (*hasOwnUse)(int key)) { keyboard->hasOwnUse = hasOwnUse; }

int kbSignInPlaceOf(int key) {
    const auto keys = meantKeys();
    const auto place = std::ranges::find(keys, key);
    if (place == keys.end()) return 0;
    const auto number = static_cast<uint8_t>(place - keys.begin());
    int sign = signOnKey(number);
    if (const int layout = playersLayout(); sign == 0 && layout != kbEnglish)
        sign = tableOf(layouts[layout])[number][plain];  // of a dead key
    return sign == keyboard->table[static_cast<size_t>(key)][plain] ? 0 : sign;
}

bool kbKeyTypes(int key, int code) {
    const KeyCodes& codes = keyboard->table[static_cast<size_t>(key)];
    return std::ranges::find(codes, code) != codes.end();
}
int kbKeyForChar(int code) {
    for (int key = 0; key < std::ssize(keyboard->table); ++key)
        if (kbKeyTypes(key, code)) return key;
    return -1;
}
bool kbNeedsShift(int code) {
    const int key = kbKeyForChar(code);
    if (key == -1) return false;
    const KeyCodes& codes = keyboard->table[static_cast<size_t>(key)];
    return codes[shifted] == code && codes[plain] != code;
}

void kbDisable() { keyboard->suspended = true; }
void kbEnable() { keyboard->suspended = false; }
bool kbIsDisabled() { return keyboard->suspended; }
void kbKeypadDisable() { keyboard->dropKeypad = true; }
void kbKeypadEnable() { keyboard->dropKeypad = false; }
bool kbIsKeyHeld(int key) {
    return key >= 0 && key < 256 && keyboard->held[static_cast<size_t>(key)] != up;
}
bool kbIsRepeated(int code) { return code != none && code == keyboard->repeatedCode; }

bool kbKeypadIsDisabled() { return keyboard->dropKeypad; }
void kbIgnoreNumLock() { keyboard->ignoreNumLock = true; }
void kbUseNumLock() { keyboard->ignoreNumLock = false; }
bool kbIgnoresNumLock() { return keyboard->ignoreNumLock; }

uint32_t kbIdleTime() { return timerElapsed(keyboard->lastKeyTime); }
void kbResetIdleTime() { keyboard->lastKeyTime = tickCount(); }

void kbKeyEvent(uint16_t scanByte) {
    inputRecordKey(scanByte);
    keyboard->lastKeyTime = inputGetTaskTime();
    if (scanByte == 0xE0) {
        keyboard->prefix = 0x80;
        return;
    }
    auto& held = keyboard->held;
    const auto key = static_cast<uint8_t>((scanByte & 0x7F) + std::exchange(keyboard->prefix, 0));
    const HeldState state = scanByte & 0x80 ? up : held[key] == up ? down : repeating;
    if (held[key] != state) {
        held[key] = state;
        if (state != repeating) keyboard->keysDown += state == down ? 1 : -1;
    }

    if (state != up) {
        uint16_t& locks = keyboard->locks;
        if (held[keyLeftCtrl] == up && held[keyRightCtrl] == up) {
            if (key == 0x45) locks ^= numOn;
            if (key == 0x46) locks ^= scrollOn;
            if (key == 0x3A)
                locks = keyboard->layoutInUse == kbEnglish ? locks ^ capsOn : locks | capsOn;
        }
        if (keyboard->layoutInUse != kbEnglish && isIn({keyLeftShift, keyRightShift}, key))
            locks &= static_cast<uint16_t>(~capsOn);

        uint16_t modifiers = locks;
        if (keyboard->ignoreNumLock) modifiers &= static_cast<uint16_t>(~numOn);
        for (const auto& [modifierKey, modifier] : heldModifiers)
            if (held[modifierKey] != up && !hasOwnUse(modifierKey)) modifiers |= modifier;
        if (keyboard->queue.size() < queueSize)
            keyboard->queue.push_back({key, modifiers, state == repeating});
    }
    if (held[keyBreak] != up) kbFlush();
}

void kbDirectInputKey(const KeyChange& change) {
    if (inputIsPlayingBack()) {
        inputPlaybackInterrupt(playbackStopsOnKey);
        return;
    }
    if (!isKeyCode(change.code)) return;
    Repeat& repeat = keyboard->repeats[change.code];
    uint8_t& meant = keyboard->meant[change.code];
    // What has gone down comes up as the same key, whatever the layout is by then.
    if (meant == 0 || (change.down && !repeat.isDown)) meant = meantKeys()[change.code];
    repeat = {change.down, false, tickCount()};
    if (meant > 0x7F) kbKeyEvent(0xE0);  // an extended key
    kbKeyEvent(static_cast<uint16_t>((meant & 0x7F) + (change.down ? 0 : 0x80)));
}

void kbRepeatKeys() {
    // Each poll takes one key. On a slow machine repeats would fill the queue, and keep Esc out.
    if (keyboard->queue.size() > 1) return;
    const uint32_t now = tickCount();
    for (size_t code = 0; code < keyboard->repeats.size(); ++code) {
        Repeat& repeat = keyboard->repeats[code];
        const uint32_t limit = repeat.hasRepeated ? keyboard->repeatRate : keyboard->repeatDelay;
        if (!repeat.isDown || timerDiff(now, repeat.since) <= limit) continue;
        kbDirectInputKey({static_cast<uint8_t>(code), true});
        // The Break key may have ended all repeats.
        if (repeat.isDown) repeat = {true, true, now};
    }
}

void kbResetRepeat() {
    keyboard->repeats.fill({});
    std::erase_if(keyboard->queue, [](const QueuedKey& key) { return key.repeated; });
}
void kbSetRepeatRate(uint32_t milliseconds) { keyboard->repeatRate = milliseconds; }
uint32_t kbGetRepeatRate() { return keyboard->repeatRate; }
void kbSetRepeatDelay(uint32_t milliseconds) { keyboard->repeatDelay = milliseconds; }
uint32_t kbGetRepeatDelay() { return keyboard->repeatDelay; }

void inputSetKeyboardHook(int on) {
    const bool wanted = on != 0;
    if (wanted != keyboard->hookInstalled) {
        if (!wanted) dinputUnacquireKeyboard();
        if (!wanted || dinputAcquireKeyboard()) {
            kbFlush();
            keyboard->hookInstalled = wanted;
        }
    }
    if (wanted)
        dinputAcquireMouse();
    else
        dinputUnacquireMouse();
}
bool inputHasKeyboardHook() { return keyboard->hookInstalled; }
