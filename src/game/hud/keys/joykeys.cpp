#include "game/hud/keys/joykeys.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/steering.h"
#include "Wbx/keyboard.h"

#include <algorithm>
#include <array>
#include <deque>

namespace {

constexpr int repeatMs = 500;
constexpr size_t ringSize = 31;
constexpr int firstHeldCode = 256;

struct Input {
    int code;
    int key = 0, otherKey = 0;  // keyboard: key indices
    int button = 0;             // joystick: a bit of its state word
};

constexpr Input inputs[] = {
    {526, 0xB5},        {525, 0x37},        {524, 0x4A},        {523, 0x4E},
    {522, 0x9C},        {521, 0x53},        {512, 0x52},        {513, 0x4F},
    {514, 0x50},        {515, 0x51},        {516, 0x4B},        {332, 0x4C},
    {517, 0x4D},        {518, 0x47},        {519, 0x48},        {520, 0x49},
    {527, 0x38, 0xB8},  // Alt
    {528, 0x1D, 0x9D},  // Ctrl
    {529, 0, 0, 0x1},   {530, 0, 0, 0x2},   {531, 0, 0, 0x4},   {532, 0, 0, 0x8},
    {537, 0, 0, 0x100}, {538, 0, 0, 0x200}, {539, 0, 0, 0x400}, {540, 0, 0, 0x800},
    {533, 0, 0, 0x10},  {534, 0, 0, 0x20},  {535, 0, 0, 0x40},  {536, 0, 0, 0x80},
};

struct JoyKeys {
    std::deque<int> waiting;
    struct Held {
        bool down = false, repeated = false;
        int repeatAt = 0;  // game milliseconds
    };
    std::array<Held, std::size(inputs)> held;
    int buttons = 0;
};
ProgramState<JoyKeys> keys;

bool isDown(const Input& input) {
    if (input.button) return keys->buttons & input.button;
    return kbIsKeyHeld(input.key) || (input.otherKey && kbIsKeyHeld(input.otherKey));
}

void put(int code) {
    if (keys->waiting.size() == ringSize) keys->waiting.pop_front();
    keys->waiting.push_back(code);
}

}  // namespace

int joyKeyPoll(int key) {
    joystickGetRawPosition(0, keys->buttons);
    const int now = clockGetGameTimeMs();
    for (size_t i = 0; i < std::size(inputs); ++i) {
        auto& held = keys->held[i];
        const bool down = isDown(inputs[i]);
        if (down && (!held.down || now - held.repeatAt >= 0)) {
            put(inputs[i].code);
            held.repeated = held.down;
            held.repeatAt = now + repeatMs;
        }
        held.down = down;
    }
    if (key != -1 || keys->waiting.empty()) return key;
    const int code = keys->waiting.front();
    keys->waiting.pop_front();
    return code;
}

bool joyKeyIsRepeated(int code) {
    const auto input = std::ranges::find(inputs, code, &Input::code);
    return input != std::end(inputs) && keys->held[size_t(input - inputs)].repeated;
}

bool joyKeyIsDown(int code) {
    const int bit = code - firstHeldCode;
    return mainGetUseJoystick() && bit >= 0 && bit < 12 && (keys->buttons & 1 << bit);
}
