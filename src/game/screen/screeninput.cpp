#include "game/screen/screeninput.h"

#include "base/state.h"
#include "game/frontend/movie.h"
#include "game/frontend/pointer.h"
#include "game/screen/namedwindows.h"
#include "game/screen/widget.h"
#include "platform/clock.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

#include <utility>
#include <vector>

namespace {

// Mouse buttons as regions see them.
constexpr int leftDown = mouseLeftPress, rightDown = mouseRightPress;
constexpr int leftHeld = mouseLeftHeld, rightHeld = mouseRightHeld;
constexpr int anyButton = leftDown | rightDown | leftHeld | rightHeld;

struct ScreenInput {
    std::vector<std::function<int(int code)>> filters;
    bool tracking = true;
    uint32_t holdDelay = 250;
    int lastWindow = -1;          // its regions were the last to hear of the mouse
    std::pair<int, int> pointer;  // where it was then
};
ProgramState<ScreenInput> input;

// Tells regions what happens to them. Any callback or procedure may delete regions or whole
// windows, and open others in their place; then the walk that told them ends.
class Teller {
public:
    bool intact() const { return generation_ == nwinRegionGeneration(); }
    bool hasTold() const { return told_; }

    // Each gives false when the walk has to end.
    bool press(Region& region, bool left) {
        region.holdTime = tickCount() + input->holdDelay;
        // After a long frame the press comes as held too, but eventHold is still to come.
        region.buttonState &= ~(left ? leftHeld : rightHeld);
        return button(region, left, eventPress) &&
               run(left ? region.pressProc : region.rightPressProc);
    }
    bool release(Region& region, bool left) {
        return button(region, left, eventRelease) &&
               run(left ? region.releaseProc : region.rightReleaseProc);
    }
    bool hold(Region& region, bool left) {
        if (static_cast<int32_t>(tickCount() - region.holdTime) >= 0)
            return button(region, left, eventHold);
        // Not yet: the next frame asks again.
        region.buttonState &= ~(left ? leftHeld : rightHeld);
        return true;
    }
    bool enter(Region& region) {
        region.enterPending = false;
        return button(region, true, eventEnter) && button(region, false, eventEnter) &&
               run(region.enterProc);
    }
    bool exit(Region& region) {
        region.hovered = false;
        return button(region, true, eventExit) && button(region, false, eventExit) &&
               run(region.exitProc);
    }

    // Without a release the player has lost the window, or the pointer.
    bool end(Region& region, bool left, int buttons) {
        const bool isRelease = buttons & (left ? mouseLeftRelease : mouseRightRelease);
        return isRelease ? release(region, left) : exit(region);
    }

    // One of the region's two callbacks.
    bool button(Region& region, bool left, int event) {
        told_ = true;
        const RegionCallback callback = left ? region.callback : region.rightCallback;
        if (callback)
            callback(region, left ? region.callbackValue : region.rightCallbackValue, event);
        return intact();
    }
    bool run(const ProcRef& procedure) {
        const ProcRef kept = procedure;
        if (kept) kept.start();
        return intact();
    }

private:
    uint32_t generation_ = nwinRegionGeneration();
    bool told_ = false;
};

bool inside(Teller& teller, Region& region, int buttons, bool& flagged) {
    const bool anyDown = buttons & anyButton;
    if (!region.hovered) {
        region.ignoreButtons = !(region.buttonState & anyButton) && anyDown;
        region.enterPending = region.hovered = flagged = true;
    } else if (!anyDown) {
        region.ignoreButtons = false;
    }
    if (region.ignoreButtons) return true;

    const int before = std::exchange(region.buttonState, buttons & anyButton);
    const int begun = buttons & ~before, ended = before & ~buttons;
    if (begun & leftDown) return teller.press(region, true);
    if (begun & leftHeld) return teller.hold(region, true);
    if (ended & leftDown) return teller.end(region, true, buttons);
    if (begun & rightDown) return teller.press(region, false);
    if (begun & rightHeld) return teller.hold(region, false);
    if (ended & rightDown) return teller.end(region, false, buttons);
    return true;
}

bool outside(Teller& teller, Region& region, int buttons) {
    // A release outside is never told.
    if (!(buttons & leftDown)) region.buttonState &= ~(leftDown | leftHeld);
    if (!(buttons & rightDown)) region.buttonState &= ~(rightDown | rightHeld);
    return !region.hovered || teller.exit(region);
}

NamedWindow* liveWindow(int index) {
    NamedWindow* window = nwinGetWindow(index);
    return window && window->live() ? window : nullptr;
}

int windowAtPointer(int& x, int& y) {
    mouseGetPosition(x, y);
    const int id = winsysWindowAt(x, y);
    for (int i = 0; i < namedWindowCount; ++i)
        if (liveWindow(i) && nwinGetWbxIdOf(i) == id) return i;
    return -1;
}

// The pointer has gone to another named window. False when the rest has to wait for the next frame.
bool leaveWindow(int index) {
    Teller teller;
    NamedWindow& window = *nwinGetWindow(index);
    for (size_t i = 0; i < window.regions.size(); ++i) {
        Region* region = window.regions[i].get();
        if (!region || !region->hovered) continue;
        if (!teller.exit(*region)) return false;
    }
    return true;
}

void trackRegions(int buttons) {
    int x, y;
    const int window = windowAtPointer(x, y);
    if (window == -1) return;
    int& last = input->lastWindow;
    if (!liveWindow(last)) last = window;
    if (last != window) {
        if (!leaveWindow(last)) return;
        last = -1;
    }
    nwinRegionMouse(window, x, y, buttons);
}

}  // namespace

int nwinPollInput() {
    const int code = winsysPollInput();
    for (size_t i = 0; i < input->filters.size(); ++i) {
        const auto filter = input->filters[i];
        if (filter(code) != 0) return -1;
    }
    return code;
}

int nwinAddKeyFilter(std::function<int(int code)> filter) {
    input->filters.push_back(std::move(filter));
    return static_cast<int>(input->filters.size());
}

void nwinFreeKeyFilters() { input->filters.clear(); }

void nwinUpdateMouse() {
    movieStep();
    mouseAnimate();
    if (input->tracking) {
        std::pair<int, int> pointer;
        mouseGetPosition(pointer.first, pointer.second);
        const bool hasMoved = std::exchange(input->pointer, pointer) != pointer;
        // A press may have come with the movement: the regions first see where the pointer is.
        constexpr int press = leftDown | rightDown;
        if (hasMoved && mouseGetButtons() & press) trackRegions(mouseGetButtons() & ~press);
        trackRegions(mouseGetButtons());
    }
    widgetRegisterUpdateAll();
}

int nwinRegionMouse(int index, int x, int y, int buttons) {
    const uint32_t generation = nwinRegionGeneration();
    int told = nwinRegionHitTest(index, x, y, buttons);
    const NamedWindow* window = liveWindow(index);
    if (!window || generation != nwinRegionGeneration()) return told;
    Teller teller;
    for (size_t i = 0; i < window->regions.size(); ++i) {
        Region* region = window->regions[i].get();
        if (!region || !region->enterPending) continue;
        told = 1;
        if (!teller.enter(*region)) break;
    }
    return told;
}

int nwinRegionHitTest(int index, int x, int y, int buttons) {
    const NamedWindow* window = liveWindow(index);
    Rect rect;
    if (!window || window->regions.empty() || winsysWindowGetRect(window->windowId, rect) != 0)
        return 0;
    if (buttons & leftHeld) buttons |= leftDown;
    if (buttons & rightHeld) buttons |= rightDown;
    Teller teller;
    bool flagged = false;
    for (size_t i = 0; i < window->regions.size(); ++i) {
        Region* region = window->regions[i].get();
        if (!region) continue;
        const bool hit = regionContainsPoint(region, x - rect.x1, y - rect.y1);
        if (!(hit ? inside(teller, *region, buttons, flagged) : outside(teller, *region, buttons)))
            break;
    }
    return flagged || teller.hasTold();
}

int nwinRefreshMouse() {
    int x, y;
    const int index = windowAtPointer(x, y);
    if (index == -1) return 0;
    for (const auto& region : nwinGetWindow(index)->regions)
        if (region) region->hovered = false;
    return nwinRegionMouse(index, x, y, mouseGetButtons());
}

int nwinTriggerRegion(std::string_view name, int event) {
    Region* region = nwinGetRegion(name);
    if (!region) return 0;
    Teller teller;
    if (event >= eventPress && event <= eventHold) {
        if (!teller.button(*region, true, event)) return 1;
        const ProcRef* const procedures[] = {&region->pressProc, &region->releaseProc,
                                             &region->enterProc, &region->exitProc};
        if (event != eventHold) teller.run(*procedures[event]);
    } else if (event >= 5 && event <= 8) {
        if (!teller.button(*region, false, event - 5)) return 1;
        if (event == 5) teller.run(region->rightPressProc);
        if (event == 6) teller.run(region->rightReleaseProc);
    }
    return 1;
}

int nwinMouseTrackOn() {
    input->tracking = true;
    return 1;
}

int nwinMouseTrackOff() {
    input->tracking = false;
    return 1;
}

int nwinSetRepeatDelay(int milliseconds) {
    input->holdDelay = static_cast<uint32_t>(std::max(milliseconds, 0));
    return 1;
}
