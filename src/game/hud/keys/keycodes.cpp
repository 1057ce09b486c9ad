#include "game/hud/keys/keycodes.h"

#include "base/state.h"
#include "Wbx/keyboard.h"

#include <array>
#include <utility>

namespace {

constexpr int codeCount = 541;

// Cursor keys, keypad, Alt, Ctrl and joystick buttons are the same in every layout.
constexpr std::pair<int, int> fixedPlaces[] = {
    {328, 200}, {331, 203}, {333, 205}, {336, 208}, {512, 82},  {513, 79},  {514, 80},  {515, 81},
    {516, 75},  {517, 77},  {518, 71},  {519, 72},  {520, 73},  {521, 83},  {522, 156}, {523, 78},
    {524, 74},  {525, 55},  {526, 181}, {527, 56},  {528, 29},  {529, 256}, {530, 257}, {531, 258},
    {532, 259}, {537, 264}, {538, 265}, {539, 266}, {540, 267},
};

// A key that gives several codes is known by the one that comes last here.
struct Codes {
    int first, last = first;
};
constexpr Codes preferred[] = {
    {3},
    {8, 10},
    {12, 13},
    {27},
    {32},
    {127},
    {338, 339},
    {335, 337},
    {331, 333},
    {327, 329},
    {315, 324},
    {389, 390},
    {340, 349},
    {391, 392},
    // With Ctrl or Alt.
    {10},
    {127},
    {402, 403},
    {373},
    {401},
    {374},
    {371},
    {399},
    {372},
    {375},
    {397},
    {388},
    {418, 419},
    {415, 417},
    {411},
    {413},
    {407, 409},
    {350, 359},
    {393, 394},
    {360, 369},
    {395, 396},
    {272, 281},
    {286, 294},
    {300, 306},
    {0, 26},
    // What can be printed.
    {32, 126},
};

ProgramState<std::array<int, codeCount>> codeOfPlace;

}  // namespace

int keyCodeToScan(int code) {
    for (const auto& [known, scan] : fixedPlaces)
        if (known == code) return scan;
    return kbKeyForChar(code);
}

int keyScanToAscii(int scan) {
    return scan >= 0 && scan < codeCount ? (*codeOfPlace)[static_cast<size_t>(scan)] : 0;
}

void keyTablesBuild() {
    keyTablesFree();
    const auto enter = [](int code) {
        if (const int scan = keyCodeToScan(code); scan >= 0)
            (*codeOfPlace)[static_cast<size_t>(scan)] = code;
    };
    for (int code = 0; code < codeCount; ++code)
        if (keyScanToAscii(keyCodeToScan(code)) == 0) enter(code);
    for (const Codes& codes : preferred)
        for (int code = codes.first; code <= codes.last; ++code) enter(code);
}

void keyTablesFree() { codeOfPlace->fill(0); }
