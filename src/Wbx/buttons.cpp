#include "Wbx/buttons.h"

#include "base/state.h"
#include "Wbx/draw.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <set>
#include <utility>

// Free while it has no members.
struct ButtonGroup {
    int maximumDown = 0;
    std::function<void(int button)> callback;  // hears of refused presses
    std::vector<WinsysButton*> members;
};

namespace {

struct Buttons {
    std::array<ButtonGroup, maxButtonGroups> groups;
    Ref<WinsysWindow> lastWindow;  // it handled the mouse last
};

ProgramState<Buttons> buttons;

constexpr int anyPress = mouseLeftPress | mouseRightPress;
constexpr int anyHeld = mouseLeftHeld | mouseRightHeld;
constexpr int anyRelease = mouseLeftRelease | mouseRightRelease;

bool isDisabled(const WinsysButton& button) { return button.flags.has(ButtonFlag::disabled); }
bool isTwoState(const WinsysButton& button) { return button.flags.has(ButtonFlag::twoState); }
bool isDown(const WinsysButton& button) { return button.flags.has(ButtonFlag::down); }

// A press that is not the repeat of one that is held.
bool isFreshPress(int bits) { return (bits & anyPress) && !(bits & anyHeld); }

Rect onScreen(const WinsysButton& button, const WinsysWindow& window) {
    const int x = window.rect.x1, y = window.rect.y1;
    return {button.rect.x1 + x, button.rect.y1 + y, button.rect.x2 + x, button.rect.y2 + y};
}

bool isHit(const WinsysButton& button, const WinsysWindow& window) {
    const Rect area = onScreen(button, window);
    if (!mouseInRect(area.x1, area.y1, area.x2, area.y2)) return false;
    if (!button.hitMask) return true;
    int x, y;
    mouseGetPosition(x, y);
    return button.hitMask[(y - area.y1) * area.width() + (x - area.x1)] != 0;
}

const uint8_t* imageFor(const WinsysButton& button, ButtonRole role) {
    const ButtonImages& images = isDisabled(button) ? button.disabledImages : button.images;
    switch (role) {
        case ButtonRole::up:
            return images.up;
        case ButtonRole::down:
            return images.down;
        case ButtonRole::hover:
            return images.hover;
        case ButtonRole::none:
            break;
    }
    return nullptr;
}

void show(WinsysButton& button, WinsysWindow& window, ButtonRole role) {
    winsysButtonDraw(button, window, role, 1, nullptr, 1);
}

// Something that happened to a button: what to call, and the value for the poll.
struct ButtonEvent {
    ButtonProc proc;
    int value = -1;
};

ButtonEvent pressOf(const WinsysButton& button, bool left) {
    return left ? ButtonEvent{button.pressProc, button.pressValue}
                : ButtonEvent{button.rightPressProc, button.rightPressValue};
}
ButtonEvent releaseOf(const WinsysButton& button, bool left) {
    return left ? ButtonEvent{button.releaseProc, button.releaseValue}
                : ButtonEvent{button.rightReleaseProc, button.rightReleaseValue};
}
ButtonEvent enterOf(const WinsysButton& button) { return {button.enterProc, button.enterValue}; }
ButtonEvent exitOf(const WinsysButton& button) {
    return isDisabled(button) ? ButtonEvent{} : ButtonEvent{button.exitProc, button.exitValue};
}

// Calls the event's procedure, which may delete the button and its window. What remains of the
// value is for the poll.
int deliver(const ButtonEvent& event, const WinsysButton& button, WinsysWindow& window) {
    buttons->lastWindow = &window;
    if (!event.proc) return event.value;
    const bool alwaysPost = button.flags.has(ButtonFlag::alwaysPost);
    event.proc(button.id, event.value);
    return alwaysPost ? event.value : -1;
}

// The mouse is no longer over the window's hot button.
int leaveHotButton(WinsysWindow& window) {
    const Ref<WinsysWindow> owner = &window;
    const Ref<WinsysButton> button = std::exchange(window.hotButton, nullptr);
    const ButtonEvent event = exitOf(*button);
    show(*button, window, ButtonRole::up);
    return owner && button ? deliver(event, *button, *owner) : -1;
}

void leaveGroup(WinsysButton& button) {
    if (ButtonGroup* group = std::exchange(button.group, nullptr)) {
        std::erase(group->members, &button);
        if (group->members.empty()) *group = {};
    }
    button.flags.clear(ButtonFlag::radio);
}

void changeState(WinsysButton& button, bool down) { button.flags.set(ButtonFlag::down, down); }

// What a press or a release makes of a two-state button whose state it changes. Nothing when the
// group refuses, or when the button stays down.
bool toggle(const Ref<WinsysButton>& button, bool left, ButtonEvent& event) {
    if (isDown(*button)) {
        if (button->flags.has(ButtonFlag::staysDown)) return true;
        event = releaseOf(*button, left);
        changeState(*button, false);
        return true;
    }
    if (winsysButtonGroupCheck(*button) != 0 || !button) return false;
    event = pressOf(*button, left);
    changeState(*button, true);
    return true;
}

// One pass of the mouse over a window, from the point where a button is known to be under it.
// False when the button took no part in it.
bool pressButton(const Ref<WinsysButton>& button, const Ref<WinsysWindow>& window, int bits,
                 ButtonEvent& event) {
    const bool left = bits & mouseLeftPress;
    if (!left && !button->flags.has(ButtonFlag::rightButton)) return false;
    // The mouse has to be seen over a button before it can press it.
    if (button.get() != window->hotButton && button.get() != window->pressedButton) return true;
    window->hotButton = window->pressedButton = button.get();
    if (!isTwoState(*button)) {
        if (winsysButtonGroupCheck(*button) != 0 || !button) return false;
        event = pressOf(*button, left);
    } else if (button->flags.has(ButtonFlag::onPress) && isFreshPress(bits)) {
        if (!toggle(button, left, event)) return false;
    }
    if (button && window) show(*button, *window, ButtonRole::down);
    return true;
}

bool releaseButton(const Ref<WinsysButton>& button, const Ref<WinsysWindow>& window, int bits,
                   ButtonEvent& event) {
    const bool left = bits & mouseLeftRelease;
    if (button.get() != window->pressedButton) return true;
    if (!left && !button->flags.has(ButtonFlag::rightButton)) return false;
    window->pressedButton = nullptr;
    window->hotButton = button.get();
    if (!isTwoState(*button)) {
        event = releaseOf(*button, left);
    } else if (!button->flags.has(ButtonFlag::onPress) && !toggle(button, left, event)) {
        if (button && window) show(*button, *window, ButtonRole::up);
        return false;
    }
    const bool hover = imageFor(*button, ButtonRole::hover) != nullptr;
    show(*button, *window, hover ? ButtonRole::hover : ButtonRole::up);
    return true;
}

// Whether the mouse has left the window's hot button, or has come back to the one it pressed.
bool crossEdge(const Ref<WinsysWindow>& window, int& value) {
    if (window->hotButton) {
        if (isHit(*window->hotButton, *window)) return false;
        value = leaveHotButton(*window);
        return true;
    }
    const Ref<WinsysButton> pressed = window->pressedButton;
    if (!pressed || !isHit(*pressed, *window)) return false;
    const ButtonEvent event = isDisabled(*pressed) ? ButtonEvent{} : enterOf(*pressed);
    window->hotButton = pressed.get();
    show(*pressed, *window, ButtonRole::up);
    if (pressed && window) value = deliver(event, *pressed, *window);
    return true;
}

// Whether the mouse came here straight from the hot button of another window.
bool leaveLastWindow(const WinsysWindow& window, int& value) {
    const Ref<WinsysWindow> last = std::exchange(buttons->lastWindow, nullptr);
    if (!last || last.get() == &window || !last->hotButton) return false;
    last->pressedButton = nullptr;
    value = leaveHotButton(*last);
    buttons->lastWindow = nullptr;
    return true;
}

// Of buttons that overlap, the hot one or else the newest. Null when none can be used.
WinsysButton* buttonAtMouse(const WinsysWindow& window) {
    if (window.hotButton && !isDisabled(*window.hotButton)) return window.hotButton;
    for (size_t i = window.buttons.size(); i-- > 0;) {
        WinsysButton& button = *window.buttons[i];
        if (!isDisabled(button) && isHit(button, window)) return &button;
    }
    return nullptr;
}

// What the mouse makes of the button under it. False when the button took no part in it.
bool react(const Ref<WinsysButton>& button, const Ref<WinsysWindow>& window, int bits,
           ButtonEvent& event) {
    if (bits & anyPress) return pressButton(button, window, bits, event);
    if (bits & anyRelease) return releaseButton(button, window, bits, event);
    if (!window->hotButton && bits == 0) {
        window->hotButton = button.get();
        event = enterOf(*button);
        show(*button, *window, ButtonRole::hover);
    }
    return true;
}

int addButton(int window, int x, int y, int width, int height, int enter, int exit, int press,
              int release, const ButtonImages& images, ButtonFlags flags) {
    WinsysButton* button =
        winsysButtonCreate(window, x, y, width, height, enter, exit, press, release, flags, images);
    if (!button) return -1;
    winsysButtonDraw(*button, *winsysWindowFind(window), ButtonRole::up, 0, nullptr, 0);
    return button->id;
}

// Runs `change` on a button that exists, and gives 0; -1 without one.
template <class Change>
int withButton(int id, Change change) {
    WinsysWindow* window = nullptr;
    WinsysButton* button = winsysFindButton(id, &window);
    if (!button) return -1;
    change(*button, *window);
    return 0;
}

void postValue(int value) {
    if (value != -1) inputPostEvent(value);
}

}  // namespace

// ---- Making and deleting ----

WinsysButton* winsysButtonCreate(int window, int x, int y, int width, int height, int enter,
                                 int exit, int press, int release, ButtonFlags flags,
                                 const ButtonImages& images) {
    WinsysWindow* owner = winsysWindowFind(window);
    if (!owner || x < 0 || y < 0 || width < 1 || height < 1 || width > owner->width - x ||
        height > owner->height - y)
        return nullptr;
    if (!flags.has(ButtonFlag::twoState)) flags.clear({ButtonFlag::onPress, ButtonFlag::staysDown});
    auto button = std::make_unique<WinsysButton>();
    button->id = winsysButtonNextId();
    button->flags = flags;
    button->rect = rectOf(x, y, width, height);
    button->enterValue = enter;
    button->exitValue = exit;
    button->pressValue = press;
    button->releaseValue = release;
    button->images = images;
    return owner->buttons.emplace_back(std::move(button)).get();
}

int winsysButtonAdd(int window, int x, int y, int width, int height, int enter, int exit, int press,
                    int release, const uint8_t* up, const uint8_t* down, const uint8_t* hover,
                    ButtonFlags flags) {
    if (!up && (down || hover)) return -1;
    return addButton(window, x, y, width, height, enter, exit, press, release, {up, down, hover},
                     flags | ButtonFlag::callerImages);
}

int winsysButtonAddText(int window, int x, int y, int enter, int exit, int press, int release,
                        std::string_view text, ButtonFlags flags) {
    const WinsysWindow* owner = winsysWindowFind(window);
    if (!owner) return -1;
    const FontFunctions& font = fontCurrent();
    const int textWidth = font.stringWidth(text);
    const int width = textWidth + 16, height = font.lineHeight() + 6;
    PixelBuffer up = pixelBufferMake(width, height), down = pixelBufferMake(width, height);
    if (!up || !down) return -1;

    const int fill = winsysColorIndex(owner->fillColor);
    const auto index = [](int color) { return static_cast<uint8_t>(winsysColorIndex(color)); };
    const auto paint = [&](uint8_t* image, bool pressed) {
        const int shift = pressed ? 1 : 0;
        if (fill == colorFill)
            drawTextureFill(image, width, height, width, *winsysFillTexture(),
                            std::max(x, 0) + owner->textureX + 1 - shift,
                            std::max(y, 0) + owner->textureY + 1 - shift);
        else
            drawFill(image, width, height, width, static_cast<uint8_t>(fill));
        if (!pressed) drawBrighten(image, width, height, width);
        font.print({image, width, height, width, 8 + shift, 3 + shift}, text, textWidth,
                   winsysColorIndex(colorTitle | textShadow));
        const uint8_t light = index(pressed ? colorDark : colorLight);
        const uint8_t dark = index(pressed ? colorLight : colorDark);
        drawBevel(image, width, 2, 2, width - 3, height - 3, light, dark);
        drawBevel(image, width, 1, 1, width - 2, height - 2, light, dark);
        drawRectangle(image, width, 0, 0, width - 1, height - 1,
                      static_cast<uint8_t>(winsysBlackIndex()));
    };
    paint(up.get(), false);
    paint(down.get(), true);

    flags.clear(ButtonFlag::callerImages);
    const int id = addButton(window, x, y, width, height, enter, exit, press, release,
                             {up.get(), down.get(), nullptr}, flags);
    if (WinsysButton* button = winsysFindButton(id)) {
        button->ownUp = std::move(up);
        button->ownDown = std::move(down);
    }
    return id;
}

int winsysButtonDelete(int id) {
    return withButton(id, [](WinsysButton& button, WinsysWindow& window) {
        if (window.hotButton == &button) window.hotButton = nullptr;
        if (window.pressedButton == &button) window.pressedButton = nullptr;
        winsysButtonFree(button);
        const Rect area = button.rect;
        std::erase_if(window.buttons, [&](const auto& other) { return other.get() == &button; });
        winsysWindowFillRect(window.id, area.x1, area.y1, area.width(), area.height(),
                             window.fillColor);
    });
}

void winsysButtonFree(WinsysButton& button) { leaveGroup(button); }

// ---- Settings ----

int winsysButtonSetImages(int id, const uint8_t* up, const uint8_t* down, const uint8_t* hover,
                          int refresh) {
    WinsysWindow* window = nullptr;
    WinsysButton* button = winsysFindButton(id, &window);
    if (!button || !button->flags.has(ButtonFlag::callerImages) || (!up && (down || hover)))
        return -1;
    button->images = {up, down, hover};
    button->currentImage = nullptr;
    const ButtonRole role = button->shown == ButtonRole::none ? ButtonRole::up : button->shown;
    winsysButtonDraw(*button, *window, role, refresh, nullptr, 0);
    return 0;
}

int winsysButtonSetDisabledImages(int id, const uint8_t* up, const uint8_t* down,
                                  const uint8_t* hover) {
    return withButton(id, [&](WinsysButton& button, WinsysWindow&) {
        button.disabledImages = {up, down, hover};
    });
}

int winsysButtonSetProcs(int id, ButtonProc enter, ButtonProc exit, ButtonProc press,
                         ButtonProc release) {
    return withButton(id, [&](WinsysButton& button, WinsysWindow&) {
        button.enterProc = std::move(enter);
        button.exitProc = std::move(exit);
        button.pressProc = std::move(press);
        button.releaseProc = std::move(release);
    });
}

int winsysButtonSetRightProcs(int id, int pressValue, int releaseValue, ButtonProc press,
                              ButtonProc release) {
    return withButton(id, [&](WinsysButton& button, WinsysWindow&) {
        button.flags.set(ButtonFlag::rightButton,
                         pressValue != -1 || releaseValue != -1 || press || release);
        button.rightPressValue = pressValue;
        button.rightReleaseValue = releaseValue;
        button.rightPressProc = std::move(press);
        button.rightReleaseProc = std::move(release);
    });
}

int winsysButtonSetFeedbackProcs(int id, ButtonProc down, ButtonProc up) {
    return withButton(id, [&](WinsysButton& button, WinsysWindow&) {
        button.downFeedback = std::move(down);
        button.upFeedback = std::move(up);
    });
}

int winsysButtonSetMask(int id, const uint8_t* mask) {
    return withButton(id, [&](WinsysButton& button, WinsysWindow&) { button.hitMask = mask; });
}

int winsysButtonEnable(int id) {
    return withButton(id, [](WinsysButton& button, WinsysWindow& window) {
        if (!isDisabled(button)) return;
        button.flags.clear(ButtonFlag::disabled);
        winsysButtonDraw(button, window, button.shown, 1, nullptr, 0);
    });
}

int winsysButtonDisable(int id) {
    return withButton(id, [](WinsysButton& button, WinsysWindow& window) {
        if (isDisabled(button)) return;
        button.flags.set(ButtonFlag::disabled);
        if (window.hotButton == &button) {
            window.hotButton = nullptr;
            postValue(button.exitValue);
        }
        winsysButtonDraw(button, window, button.shown, 1, nullptr, 0);
    });
}

int winsysButtonSetState(int id, int down, int flags) {
    return withButton(id, [&](WinsysButton& button, WinsysWindow& window) {
        if (!isTwoState(button) || isDown(button) == (down != 0)) return;
        const int value = down ? button.pressValue : button.releaseValue;
        changeState(button, down != 0);
        if (!(flags & buttonStateNoRedraw))
            winsysButtonDraw(button, window, down ? ButtonRole::down : ButtonRole::up, 1, nullptr,
                             0);
        if (flags & buttonStatePost) postValue(value);
    });
}

// ---- Questions ----

int winsysButtonIsDown(int id) {
    const WinsysButton* button = winsysFindButton(id);
    return button && isTwoState(*button) && isDown(*button);
}

int winsysButtonGetWindow(int id) {
    WinsysWindow* window = nullptr;
    return winsysFindButton(id, &window) ? window->id : -1;
}

WinsysButton* winsysFindButton(int id, WinsysWindow** window) {
    if (!winsysIsRunning()) return nullptr;
    for (int i = 0; i < winsysWindowCount(); ++i) {
        WinsysWindow* owner = winsysWindowAtPosition(i);
        for (const auto& button : owner->buttons) {
            if (button->id != id) continue;
            if (window) *window = owner;
            return button.get();
        }
    }
    return nullptr;
}

int winsysGetLastButtonWindow() { return buttons->lastWindow ? buttons->lastWindow->id : -1; }

int winsysButtonNextId() {
    std::set<int> used;
    for (int i = 0; i < winsysWindowCount(); ++i)
        for (const auto& button : winsysWindowAtPosition(i)->buttons) used.insert(button->id);
    int id = 1;
    while (used.contains(id)) ++id;
    return id;
}

// ---- Actions ----

int winsysButtonPush(int id) {
    WinsysWindow* window = nullptr;
    const Ref<WinsysButton> button = winsysFindButton(id, &window);
    if (!button) return -1;
    const Ref<WinsysWindow> owner = window;
    for (const bool press : {true, false}) {
        show(*button, *owner, press ? ButtonRole::down : ButtonRole::up);
        if (!button || !owner) return 0;
        postValue(
            deliver(press ? pressOf(*button, true) : releaseOf(*button, true), *button, *owner));
        if (!button || !owner) return 0;
    }
    return 0;
}

void winsysButtonCloseWindow(int id, int value) {
    winsysWindowDelete(winsysButtonGetWindow(id));
    postValue(value);
}

int winsysButtonDraw(WinsysButton& button, WinsysWindow& window, ButtonRole role, int refresh,
                     const Rect* clip, int notify) {
    const Rect whole = onScreen(button, window);
    Rect area = whole;
    if (clip && rectIntersect(whole, *clip, area) != 0) return -1;
    if (role == ButtonRole::up && isTwoState(button) && isDown(button)) role = ButtonRole::down;
    const uint8_t* image = imageFor(button, role);
    if (!image) return 0;

    button.shown = role;
    const uint8_t* previous = std::exchange(button.currentImage, image);
    if (refresh) {
        // The refresh puts all current images into the window's picture.
        winsysRefreshRect(window, area, nullptr);
    } else if (window.buffer) {
        const auto copy =
            button.flags.has(ButtonFlag::transparent) ? drawCopyTransparent : drawCopy;
        copy(image + static_cast<ptrdiff_t>(area.y1 - whole.y1) * whole.width() +
                 (area.x1 - whole.x1),
             area.width(), area.height(), whole.width(),
             window.buffer.get() + static_cast<ptrdiff_t>(area.y1 - window.rect.y1) * window.width +
                 (area.x1 - window.rect.x1),
             window.width);
    }
    if (!notify || image == previous) return 0;
    const ButtonProc feedback = role == ButtonRole::down ? button.downFeedback
                                : role == ButtonRole::up ? button.upFeedback
                                                         : ButtonProc();
    if (feedback)
        feedback(button.id, role == ButtonRole::down ? button.pressValue : button.releaseValue);
    return 0;
}

void winsysDrawWindowButtons(WinsysWindow& window, const Rect& clip) {
    for (const auto& button : window.buttons)
        if (button->shown != ButtonRole::none)
            winsysButtonDraw(*button, window, button->shown, 0, &clip, 0);
}

int winsysProcessWindowButtons(WinsysWindow& processed, int& value) {
    value = -1;
    const Ref<WinsysWindow> window = &processed;
    if (window->flags.has(WindowFlag::hidden)) return -1;
    const int bits = mouseGetButtons();
    const Rect area = window->rect;
    if (!mouseInRect(area.x1, area.y1, area.x2, area.y2)) {
        if (!window->hotButton) return -1;
        const bool hasValue = exitOf(*window->hotButton).value != -1;
        value = leaveHotButton(*window);
        return hasValue ? 0 : -1;
    }

    if (bits & mouseLeftPress && !window->flags.has(WindowFlag::noRaise))
        winsysWindowShow(window->id);
    if (bits == 0 && std::exchange(window->pressedButton, nullptr) && window->hotButton) {
        // Without a release: the player has lost the window, or the pointer. What a press has begun
        // ends as if the mouse had left.
        value = leaveHotButton(*window);
        return 0;
    }
    if (crossEdge(window, value) || leaveLastWindow(*window, value)) return 0;

    const Ref<WinsysButton> button = buttonAtMouse(*window);
    buttons->lastWindow = window;
    if (!button) {
        if (window->flags.has(WindowFlag::draggable) && isFreshPress(bits))
            winsysDragWindow(window->id);
        return 0;
    }

    ButtonEvent event;
    if (!react(button, window, bits, event) || !button || !window) return 0;
    if (button->flags.has(ButtonFlag::dragHandle) && isFreshPress(bits)) {
        winsysDragWindow(window->id);
        if (!button || !window) return 0;
        show(*button, *window, ButtonRole::up);
        if (!button || !window) return 0;
    }
    value = deliver(event, *button, *window);
    return 0;
}

// ---- Groups ----

int winsysButtonGroup(std::span<const int> ids, int maximumDown,
                      std::function<void(int button)> callback) {
    if (!winsysIsRunning() || ids.size() > maxGroupMembers) return -1;
    std::vector<WinsysButton*> members;
    for (const int id : ids) {
        WinsysButton* button = winsysFindButton(id);
        if (!button) return -1;
        if (std::ranges::find(members, button) == members.end()) members.push_back(button);
    }
    const auto group = std::ranges::find_if(
        buttons->groups, [](const ButtonGroup& other) { return other.members.empty(); });
    if (group == buttons->groups.end()) return -1;
    for (WinsysButton* button : members) {
        leaveGroup(*button);
        button->group = &*group;
    }
    *group = {maximumDown, std::move(callback), std::move(members)};
    return 0;
}

int winsysButtonRadioGroup(std::span<const int> ids) {
    if (winsysButtonGroup(ids, 1, {}) != 0) return -1;
    for (const int id : ids) winsysFindButton(id)->flags.set(ButtonFlag::radio);
    return 0;
}

int winsysButtonGroupCheck(WinsysButton& button) {
    const ButtonGroup* group = button.group;
    if (!group) return 0;
    const Ref<WinsysButton> self = &button;
    const auto othersDown = [&] {
        std::vector<Ref<WinsysButton>> down;
        for (WinsysButton* member : group->members)
            if (member != &button && isDown(*member)) down.emplace_back(member);
        return down;
    }();
    if (!button.flags.has(ButtonFlag::radio)) {
        if (static_cast<int>(othersDown.size()) < group->maximumDown) return 0;
        // The callback may delete the button, and the group with it.
        if (const auto refused = group->callback) refused(button.id);
        return -1;
    }
    for (const Ref<WinsysButton>& other : othersDown) {
        WinsysWindow* window = nullptr;
        if (!other || winsysFindButton(other->id, &window) != other.get()) continue;
        const Ref<WinsysWindow> owner = window;
        const ButtonEvent event = releaseOf(*other, true);
        changeState(*other, false);
        show(*other, *owner, ButtonRole::up);
        if (other && owner && event.proc) deliver(event, *other, *owner);
        if (!self) return -1;
    }
    return 0;
}
