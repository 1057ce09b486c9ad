// Keyboard, mouse, joysticks and force feedback, as the game reads them: by position, by movement
// since the last read, by effect number.
//
// Keys are numbered by their place on a PC keyboard: the scan code, from 128 up that of the
// fourteen extended keys (keypad Enter 156, right Ctrl 157, keypad slash 181, right Alt 184, and
// the cursor block 199 to 211); Print Screen is 84. What the system repeats does not arrive.
//
// A device gives nothing until it is acquired, which works only while the window has the focus.
//
// The game's pointer is where the desktop's is, which is free to leave the window. Only who steers
// by the mouse holds it, for a movement without end.
#pragma once

#include "platform/device.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <set>
#include <span>

bool isKeyCode(uint8_t code);

struct KeyChange {
    uint8_t code = 0;
    bool down = false;
    bool operator==(const KeyChange&) const = default;
};

struct MousePlace {
    int x = 0, y = 0;
    bool operator==(const MousePlace&) const = default;
};

// In pixels of the windows' screen of 640 x 480.
struct MouseReading {
    int dx = 0, dy = 0;  // since the last reading, as far as `place` doesn't tell it
    bool left = false, right = false;
    // Of the desktop's pointer, unless it is held. With a press or a release: where that happened.
    std::optional<MousePlace> place;
};

// Lock keys as this program has seen them; the desktop's own state is never changed.
enum class LockKey : uint8_t { num = 69, caps = 58, scroll = 70 };

struct JoystickInfo {
    bool hat = false;
    bool rudder = false;
};

constexpr uint16_t hatCentred = 0xFFFF;

struct JoystickReading {
    int x = 0, y = 0, rudder = 0;  // 0 to 65535
    uint32_t buttons = 0;          // bit 0 is button 1
    uint16_t hat = hatCentred;     // hundredths of a degree: 0 up, 9000 right
};

enum class JoystickError { none, unplugged, badDevice, noDriver };

enum class ForceKind {
    constant,
    ramp,
    square,
    sine,
    triangle,
    sawtoothUp,
    sawtoothDown,
    spring,
    damper,
    inertia,
    friction
};

// How one axis resists, on either side of its centre.
struct ForceCondition {
    int centre = 0, positive = 0, negative = 0;
    uint32_t positiveLimit = 10000, negativeLimit = 10000, deadBand = 0;
};

// Times in microseconds, strengths up to 10,000.
struct ForceEffect {
    static constexpr uint32_t endless = 0xFFFFFFFF;

    ForceKind kind = ForceKind::constant;
    uint32_t duration = endless;
    uint32_t delay = 0;
    uint32_t gain = 10000;
    int directionX = 0, directionY = 0;
    int magnitude = 0, endMagnitude = 0;  // the second for a ramp
    uint32_t period = 0;
    int offset = 0;
    uint32_t attackTime = 0, attackLevel = 0, fadeTime = 0, fadeLevel = 0;
    uint32_t phase = 0;                    // hundredths of a degree
    std::array<ForceCondition, 2> axes{};  // spring to friction
};

// A joystick that pushes back. Effects are numbered as they were created.
class ForceDevice {
public:
    virtual ~ForceDevice() = default;                   // stops everything
    virtual int create(const ForceEffect& effect) = 0;  // its number, or -1
    virtual bool update(int number, const ForceEffect& effect) = 0;
    virtual bool start(int number, uint32_t times) = 0;  // ForceEffect::endless: until stopped
    virtual bool stop(int number) = 0;
};

// What a keyboard has reported and nobody has read yet, for the devices below.
class KeyBuffer {
public:
    static constexpr size_t capacity = 32;

    void change(uint8_t code, bool down);  // repeats and unknown codes are dropped
    size_t read(std::span<KeyChange> changes);
    void flush();

    bool lockIsOn(LockKey key) const { return locks_.contains(key); }
    void setLock(LockKey key, bool on);

private:
    std::deque<KeyChange> changes_;
    // A key whose release did not fit would stay down for ever, so it is told later.
    std::bitset<256> down_, toldDown_;
    std::set<LockKey> locks_;
};

class MouseBuffer {
public:
    void move(int dx, int dy) { readings_.back().dx += dx, readings_.back().dy += dy; }
    void buttons(bool left, bool right, std::optional<MousePlace> place = {});
    void button(bool left, bool down, std::optional<MousePlace> place = {});
    MouseReading read();
    const MouseReading& forgetClicks();
    void flush() { *this = {}; }

private:
    static constexpr size_t capacity = 5;  // two clicks, and what the mouse does now

    // Each ends with a change of the buttons, but for the last, which grows.
    std::deque<MouseReading> readings_{MouseReading{}};
};

class DirectInput : public MachineDevice<DirectInput> {
public:
    static DirectInput& real();
    virtual ~DirectInput() = default;

    virtual bool open() = 0;  // keyboard and mouse; false when they are open already
    virtual void close() = 0;

    virtual bool acquireKeyboard() = 0;
    virtual bool unacquireKeyboard() = 0;
    virtual bool acquireMouse() = 0;
    virtual bool unacquireMouse() = 0;
    // Until both buttons are up the pointer stays where it is, and only movement is told.
    virtual void holdMouse() = 0;

    // What it has done until a button changed, or until now: each press and release is in a reading
    // of its own. Of more than two clicks that nobody has read, later ones are lost.
    virtual std::optional<MouseReading> readMouse() = 0;
    // Forgets clicks that nobody has read, and gives what stays: the movement, and what is down.
    virtual MouseReading forgetClicks() = 0;
    // Moves the oldest changes into the span and gives their count. The buffer holds 32 changes;
    // later presses are lost.
    virtual size_t readKeys(std::span<KeyChange> changes) = 0;
    virtual void flushKeys() = 0;
    // What stands on the key at this place of the player's keyboard, without Shift: a character of
    // Latin-1, or 0.
    virtual int signAt(uint8_t code) = 0;

    virtual bool lockIsOn(LockKey key) = 0;
    // As if the player had pressed and released the key. To clear Caps Lock press Shift after it:
    // keyboards with a shift lock let go of it only then.
    virtual void pressKey(uint8_t code) = 0;

    // Joysticks 0 and 1.
    virtual std::optional<JoystickInfo> joystickInfo(int id) = 0;
    virtual JoystickError readJoystick(int id, JoystickReading& reading) = 0;

    // The first joystick that can push back; null, which is no failure, when there is none.
    virtual std::unique_ptr<ForceDevice> openForceDevice() = 0;
};
