#include "platform/sdlinput.h"

#include "platform/directinput.h"
#include "platform/sdlforce.h"
#include "platform/window.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <SDL.h>

namespace {

struct KeyPlace {
    SDL_Scancode key;
    uint8_t code;
};

constexpr KeyPlace keyPlaces[] = {
    {SDL_SCANCODE_ESCAPE, 0x01},
    {SDL_SCANCODE_1, 0x02},
    {SDL_SCANCODE_2, 0x03},
    {SDL_SCANCODE_3, 0x04},
    {SDL_SCANCODE_4, 0x05},
    {SDL_SCANCODE_5, 0x06},
    {SDL_SCANCODE_6, 0x07},
    {SDL_SCANCODE_7, 0x08},
    {SDL_SCANCODE_8, 0x09},
    {SDL_SCANCODE_9, 0x0A},
    {SDL_SCANCODE_0, 0x0B},
    {SDL_SCANCODE_MINUS, 0x0C},
    {SDL_SCANCODE_EQUALS, 0x0D},
    {SDL_SCANCODE_BACKSPACE, 0x0E},
    {SDL_SCANCODE_TAB, 0x0F},
    {SDL_SCANCODE_Q, 0x10},
    {SDL_SCANCODE_W, 0x11},
    {SDL_SCANCODE_E, 0x12},
    {SDL_SCANCODE_R, 0x13},
    {SDL_SCANCODE_T, 0x14},
    {SDL_SCANCODE_Y, 0x15},
    {SDL_SCANCODE_U, 0x16},
    {SDL_SCANCODE_I, 0x17},
    {SDL_SCANCODE_O, 0x18},
    {SDL_SCANCODE_P, 0x19},
    {SDL_SCANCODE_LEFTBRACKET, 0x1A},
    {SDL_SCANCODE_RIGHTBRACKET, 0x1B},
    {SDL_SCANCODE_RETURN, 0x1C},
    {SDL_SCANCODE_LCTRL, 0x1D},
    {SDL_SCANCODE_A, 0x1E},
    {SDL_SCANCODE_S, 0x1F},
    {SDL_SCANCODE_D, 0x20},
    {SDL_SCANCODE_F, 0x21},
    {SDL_SCANCODE_G, 0x22},
    {SDL_SCANCODE_H, 0x23},
    {SDL_SCANCODE_J, 0x24},
    {SDL_SCANCODE_K, 0x25},
    {SDL_SCANCODE_L, 0x26},
    {SDL_SCANCODE_SEMICOLON, 0x27},
    {SDL_SCANCODE_APOSTROPHE, 0x28},
    {SDL_SCANCODE_GRAVE, 0x29},
    {SDL_SCANCODE_LSHIFT, 0x2A},
    {SDL_SCANCODE_BACKSLASH, 0x2B},
    {SDL_SCANCODE_NONUSHASH, 0x2B},
    {SDL_SCANCODE_Z, 0x2C},
    {SDL_SCANCODE_X, 0x2D},
    {SDL_SCANCODE_C, 0x2E},
    {SDL_SCANCODE_V, 0x2F},
    {SDL_SCANCODE_B, 0x30},
    {SDL_SCANCODE_N, 0x31},
    {SDL_SCANCODE_M, 0x32},
    {SDL_SCANCODE_COMMA, 0x33},
    {SDL_SCANCODE_PERIOD, 0x34},
    {SDL_SCANCODE_SLASH, 0x35},
    {SDL_SCANCODE_RSHIFT, 0x36},
    {SDL_SCANCODE_KP_MULTIPLY, 0x37},
    {SDL_SCANCODE_LALT, 0x38},
    {SDL_SCANCODE_SPACE, 0x39},
    {SDL_SCANCODE_CAPSLOCK, 0x3A},
    {SDL_SCANCODE_F1, 0x3B},
    {SDL_SCANCODE_F2, 0x3C},
    {SDL_SCANCODE_F3, 0x3D},
    {SDL_SCANCODE_F4, 0x3E},
    {SDL_SCANCODE_F5, 0x3F},
    {SDL_SCANCODE_F6, 0x40},
    {SDL_SCANCODE_F7, 0x41},
    {SDL_SCANCODE_F8, 0x42},
    {SDL_SCANCODE_F9, 0x43},
    {SDL_SCANCODE_F10, 0x44},
    {SDL_SCANCODE_NUMLOCKCLEAR, 0x45},
    {SDL_SCANCODE_SCROLLLOCK, 0x46},
    {SDL_SCANCODE_KP_7, 0x47},
    {SDL_SCANCODE_KP_8, 0x48},
    {SDL_SCANCODE_KP_9, 0x49},
    {SDL_SCANCODE_KP_MINUS, 0x4A},
    {SDL_SCANCODE_KP_4, 0x4B},
    {SDL_SCANCODE_KP_5, 0x4C},
    {SDL_SCANCODE_KP_6, 0x4D},
    {SDL_SCANCODE_KP_PLUS, 0x4E},
    {SDL_SCANCODE_KP_1, 0x4F},
    {SDL_SCANCODE_KP_2, 0x50},
    {SDL_SCANCODE_KP_3, 0x51},
    {SDL_SCANCODE_KP_0, 0x52},
    {SDL_SCANCODE_KP_PERIOD, 0x53},
    {SDL_SCANCODE_PRINTSCREEN, 0x54},
    {SDL_SCANCODE_NONUSBACKSLASH, 0x56},
    {SDL_SCANCODE_F11, 0x57},
    {SDL_SCANCODE_F12, 0x58},
    {SDL_SCANCODE_KP_ENTER, 0x9C},
    {SDL_SCANCODE_RCTRL, 0x9D},
    {SDL_SCANCODE_KP_DIVIDE, 0xB5},
    {SDL_SCANCODE_RALT, 0xB8},
    {SDL_SCANCODE_HOME, 0xC7},
    {SDL_SCANCODE_UP, 0xC8},
    {SDL_SCANCODE_PAGEUP, 0xC9},
    {SDL_SCANCODE_LEFT, 0xCB},
    {SDL_SCANCODE_RIGHT, 0xCD},
    {SDL_SCANCODE_END, 0xCF},
    {SDL_SCANCODE_DOWN, 0xD0},
    {SDL_SCANCODE_PAGEDOWN, 0xD1},
    {SDL_SCANCODE_INSERT, 0xD2},
    {SDL_SCANCODE_DELETE, 0xD3},
};

uint8_t codeOf(SDL_Scancode key) {
    for (const KeyPlace& place : keyPlaces)
        if (place.key == key) return place.code;
    return 0;
}

struct Stick {
    SDL_Joystick* handle = nullptr;
    int rudderAxis = 0;
};

class SdlInput : public DirectInput {
public:
    bool open() override {
        if (opened_ || SDL_WasInit(SDL_INIT_VIDEO) == 0) return false;
        const SDL_Keymod locks = SDL_GetModState();
        keys_.setLock(LockKey::num, locks & KMOD_NUM);
        keys_.setLock(LockKey::caps, locks & KMOD_CAPS);
        keys_.setLock(LockKey::scroll, locks & KMOD_SCROLL);
        return opened_ = true;
    }
    void close() override {
        unacquireMouse();
        unacquireKeyboard();
        opened_ = false;
    }

    bool acquireKeyboard() override { return keyboard_ = opened_ && hasFocus(); }
    bool unacquireKeyboard() override { return std::exchange(keyboard_, false); }

    bool acquireMouse() override {
        if (mouse_) return true;
        if (!opened_ || !hasFocus()) return false;
        movement_.flush();
        swallowed_ =
            SDL_GetMouseState(nullptr, nullptr) & ~SDL_GetGlobalMouseState(nullptr, nullptr);
        return mouse_ = true;
    }
    bool unacquireMouse() override {
        freeMouse();
        return std::exchange(mouse_, false);
    }
    void holdMouse() override {
        if (!mouse_ || held_ || buttonsDown() == 0) return;
        held_ = SDL_SetRelativeMouseMode(SDL_TRUE) == 0;
        restX_ = restY_ = 0;
    }

    std::optional<MouseReading> readMouse() override {
        if (!collectMouse()) return {};
        MouseReading reading = movement_.read();
        if (!held_ && !reading.place && SDL_GetMouseFocus()) {
            int x, y;
            SDL_GetMouseState(&x, &y);
            reading.place = placeOf(x, y);
        }
        return reading;
    }
    MouseReading forgetClicks() override {
        return collectMouse() ? movement_.forgetClicks() : MouseReading{};
    }
    size_t readKeys(std::span<KeyChange> changes) override {
        if (!keyboard_) return 0;
        sdlCollectInput();
        return keys_.read(changes);
    }
    void flushKeys() override {
        sdlCollectInput();
        keys_.flush();
    }
    int signAt(uint8_t code) override {
        for (const KeyPlace& place : keyPlaces) {
            if (place.code != code) continue;
            const SDL_Keycode sign = SDL_GetKeyFromScancode(place.key);
            return sign > ' ' && sign < 256 && sign != SDLK_DELETE ? sign : 0;
        }
        return 0;
    }
    bool lockIsOn(LockKey key) override { return keys_.lockIsOn(key); }
    void pressKey(uint8_t code) override {
        keys_.change(code, true);
        keys_.change(code, false);
    }

    std::optional<JoystickInfo> joystickInfo(int id) override {
        const Stick* stick = findStick(id);
        if (!stick) return {};
        return JoystickInfo{SDL_JoystickNumHats(stick->handle) > 0,
                            SDL_JoystickNumAxes(stick->handle) > stick->rudderAxis};
    }

    JoystickError readJoystick(int id, JoystickReading& reading) override {
        if (id < 0 || id >= static_cast<int>(sticks_.size())) return JoystickError::badDevice;
        const Stick* stick = findStick(id);
        if (!stick) return JoystickError::unplugged;
        SDL_JoystickUpdate();
        const auto axis = [&](int number) {
            return SDL_JoystickGetAxis(stick->handle, number) + 32768;
        };
        reading = {axis(0), axis(1), axis(stick->rudderAxis), 0, hatCentred};
        const int buttons = std::min(SDL_JoystickNumButtons(stick->handle), 32);
        for (int i = 0; i < buttons; ++i)
            if (SDL_JoystickGetButton(stick->handle, i)) reading.buttons |= 1u << i;
        if (SDL_JoystickNumHats(stick->handle) > 0)
            reading.hat = hatAngle(SDL_JoystickGetHat(stick->handle, 0));
        return JoystickError::none;
    }

    std::unique_ptr<ForceDevice> openForceDevice() override;

    void handle(const SDL_Event& event) {
        switch (event.type) {
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                if (event.key.repeat) break;
                if (keyboard_ || event.type == SDL_KEYUP)
                    keys_.change(codeOf(event.key.keysym.scancode), event.type == SDL_KEYDOWN);
                break;
            case SDL_MOUSEMOTION:
                if (held_) move(event.motion.xrel, event.motion.yrel);
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                if (event.button.button != SDL_BUTTON_LEFT &&
                    event.button.button != SDL_BUTTON_RIGHT)
                    break;
                tellSwallowed(SDL_BUTTON(event.button.button), event.button.x, event.button.y);
                if (mouse_ || event.type == SDL_MOUSEBUTTONUP)
                    tellButton(event.button.button, event.type == SDL_MOUSEBUTTONDOWN,
                               event.button.x, event.button.y);
                if (buttonsDown() == 0) freeMouse();
                break;
            case SDL_JOYDEVICEREMOVED:
                for (Stick& stick : sticks_)
                    if (stick.handle && !SDL_JoystickGetAttached(stick.handle)) drop(stick);
                break;
            default:
                break;
        }
    }

    void releaseJoysticks() {
        if (SDL_WasInit(SDL_INIT_HAPTIC) != 0) SDL_QuitSubSystem(SDL_INIT_HAPTIC);
        for (Stick& stick : sticks_)
            if (stick.handle) drop(stick);
    }

    void setPicture(const SDL_FRect& place) { picture_ = place; }

private:
    static bool hasFocus() { return SDL_GetKeyboardFocus() != nullptr; }

    MousePlace placeOf(int x, int y) const {
        const auto pixel = [](float offset, float size, int pixels) {
            const float place = offset / std::max(size, 1.f) * static_cast<float>(pixels);
            return std::clamp(static_cast<int>(std::floor(place)), 0, pixels - 1);
        };
        return {pixel(static_cast<float>(x) - picture_.x, picture_.w, windowsWidth),
                pixel(static_cast<float>(y) - picture_.y, picture_.h, windowsHeight)};
    }

    Uint32 buttonsDown() const { return SDL_GetMouseState(nullptr, nullptr) & ~swallowed_; }

    // The game may read this after the pointer has moved on.
    void tellButton(int button, bool down, int x, int y) {
        movement_.button(button == SDL_BUTTON_LEFT, down,
                         held_ ? std::optional<MousePlace>() : placeOf(x, y));
    }

    // A press that SDL has kept for itself, when it is known to have happened.
    void tellSwallowed(Uint32 pressed, int x, int y) {
        for (const int button : {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT})
            if (swallowed_ & pressed & SDL_BUTTON(button)) tellButton(button, true, x, y);
        swallowed_ &= ~pressed;
    }

    bool collectMouse() {
        if (!mouse_) return false;
        sdlCollectInput();
        // Elsewhere the mouse is pressed for other programs.
        if (swallowed_ == 0 || !SDL_GetMouseFocus()) return true;
        int x, y;
        SDL_GetMouseState(&x, &y);
        tellSwallowed(SDL_GetGlobalMouseState(nullptr, nullptr), x, y);
        return true;
    }

    void move(int dx, int dy) {
        restX_ += dx * windowsWidth / std::max(picture_.w, 1.f);
        restY_ += dy * windowsHeight / std::max(picture_.h, 1.f);
        const double x = std::trunc(restX_), y = std::trunc(restY_);
        movement_.move(static_cast<int>(x), static_cast<int>(y));
        restX_ -= x;
        restY_ -= y;
    }

    void freeMouse() {
        if (std::exchange(held_, false) && SDL_WasInit(SDL_INIT_VIDEO) != 0)
            SDL_SetRelativeMouseMode(SDL_FALSE);
    }

    static void drop(Stick& stick) {
        SDL_JoystickClose(stick.handle);
        stick = {};
    }

    // A stick that was pulled out and one that comes later get their places again.
    Stick* findStick(int id) {
        if (id < 0 || id >= static_cast<int>(sticks_.size())) return nullptr;
        Stick& stick = sticks_[static_cast<size_t>(id)];
        if (stick.handle && !SDL_JoystickGetAttached(stick.handle)) drop(stick);
        if (stick.handle) return &stick;
        if (SDL_WasInit(SDL_INIT_JOYSTICK) == 0) return nullptr;
        for (int device = 0; device < SDL_NumJoysticks(); ++device) {
            SDL_Joystick* handle = SDL_JoystickOpen(device);
            if (!handle) continue;
            const bool taken =
                std::ranges::any_of(sticks_, [&](const Stick& s) { return s.handle == handle; });
            if (taken || SDL_JoystickNumAxes(handle) < 2) {
                SDL_JoystickClose(handle);  // counted: the other one stays open
                continue;
            }
            // The third axis of a flight stick is its twist; gamepads have a trigger there, and
            // their right stick behind it.
            const bool isPad = SDL_JoystickGetType(handle) == SDL_JOYSTICK_TYPE_GAMECONTROLLER;
            stick = {handle, isPad ? 3 : 2};
            return &stick;
        }
        return nullptr;
    }

    static uint16_t hatAngle(Uint8 hat) {
        constexpr std::pair<Uint8, uint16_t> angles[] = {
            {SDL_HAT_UP, 0},       {SDL_HAT_RIGHTUP, 4500},
            {SDL_HAT_RIGHT, 9000}, {SDL_HAT_RIGHTDOWN, 13500},
            {SDL_HAT_DOWN, 18000}, {SDL_HAT_LEFTDOWN, 22500},
            {SDL_HAT_LEFT, 27000}, {SDL_HAT_LEFTUP, 31500},
        };
        for (const auto& [position, angle] : angles)
            if (position == hat) return angle;
        return hatCentred;
    }

    static constexpr int windowsWidth = 640, windowsHeight = 480;

    bool opened_ = false, keyboard_ = false, mouse_ = false, held_ = false;
    KeyBuffer keys_;
    MouseBuffer movement_;
    // Buttons that came up over another program's window. SDL takes them for down, and tells
    // nothing of their next press.
    Uint32 swallowed_ = 0;
    SDL_FRect picture_{0, 0, windowsWidth, windowsHeight};
    double restX_ = 0, restY_ = 0;
    std::array<Stick, 2> sticks_;
};

SdlInput& sdlInput() {
    static SdlInput& input = *new SdlInput;
    return input;
}

std::unique_ptr<ForceDevice> SdlInput::openForceDevice() {
    // Not together with the joysticks: they work on machines where this part fails.
    if (SDL_WasInit(SDL_INIT_HAPTIC) == 0 && SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0)
        return nullptr;
    for (int id = 0; id < static_cast<int>(sticks_.size()); ++id) {
        const Stick* stick = findStick(id);
        if (!stick || SDL_JoystickIsHaptic(stick->handle) != 1) continue;
        if (SDL_Haptic* haptic = SDL_HapticOpenFromJoystick(stick->handle))
            return sdlForceDevice(haptic);
    }
    return nullptr;
}

}  // namespace

DirectInput& DirectInput::real() { return sdlInput(); }

void sdlInputEvent(const SDL_Event& event) { sdlInput().handle(event); }
void sdlInputSetPicture(const SDL_FRect& place) { sdlInput().setPicture(place); }
void sdlReleaseJoysticks() { sdlInput().releaseJoysticks(); }
