#include "Wbx/mouse.h"

#include "base/state.h"
#include "platform/clock.h"
#include "Wbx/color.h"
#include "Wbx/dinput.h"
#include "Wbx/draw.h"
#include "Wbx/input.h"
#include "Wbx/pixelbuffer.h"
#include "Wbx/record.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

constexpr uint32_t buttonRepeat = 250;  // ms
constexpr uint32_t doubleClick = 300;   // the longest from press to press
constexpr int doubleClickWay = 8;       // what the hand moves between them, at most

// The library's own pointer: blank, grey and white.
constexpr int ownSize = 8;
constexpr std::string_view ownPointer =
    "GGGGGGG."
    "GWWWWWG."
    "GWWWWGG."
    "GWWWWGG."
    "GWWWWWGG"
    "GWGGWWWG"
    "GGGGGWWG"
    "....GGGG";

struct Shape {
    const uint8_t* image = nullptr;
    int width = 0, height = 0, stride = 0;
    int hotX = 0, hotY = 0;
    uint8_t transparent = 0;
};

struct Animation {
    const uint8_t* frames = nullptr;  // null: none
    int count = 0, index = 0, interval = 0;
    uint32_t lastFrame = 0;
};

struct Button {
    int raw;  // its bit in a reading
    int press, held, release;
};
constexpr Button leftButton{1, mouseLeftPress, mouseLeftHeld, mouseLeftRelease};
constexpr Button rightButton{2, mouseRightPress, mouseRightHeld, mouseRightRelease};

struct Mouse {
    bool started = false, hidden = true, frozen = false;
    bool lifted = false;  // hidden, but only until something is drawn
    Shape shape;
    int left = 0, top = 0;            // of the image on the screen
    int virtualX = 0, virtualY = 0;   // the same without limits
    std::optional<MousePlace> place;  // of the desktop's pointer, when it was last followed
    PixelBuffer saveBuffer;
    Animation animation;
    std::array<uint8_t, ownSize * ownSize> ownImage{};
    uint8_t ownTransparent = 0;

    int buttons = 0;  // of the last update
    int rawButtons = 0;
    std::optional<int> nextButtons;  // raw ones, where the pointer has just gone
    int ignored = 0;        // raw ones that were down before the pointer came, and still are
    bool isUnseen = false;  // the last step, by the windows
    uint32_t leftPressed = 0, rightPressed = 0;  // or repeated
    uint32_t lastPress = 0;                      // of the left button
    int wayFromPress = 0;
    bool isNewScreen = false;  // since then
    bool atRest = false;
    uint32_t restsSince = 0;
    double speed = 1;
};
ProgramState<Mouse> mouse;

Rect cursorRect() {
    return rectOf(mouse->left, mouse->top, mouse->shape.width, mouse->shape.height);
}

void keepHotSpotOnScreen() {
    if (ScreenRect.empty()) return;  // no video mode yet
    const Shape& shape = mouse->shape;
    mouse->left = std::clamp(mouse->left + shape.hotX, ScreenRect.x1, ScreenRect.x2) - shape.hotX;
    mouse->top = std::clamp(mouse->top + shape.hotY, ScreenRect.y1, ScreenRect.y2) - shape.hotY;
}

void resetVirtualPosition() {
    mouse->virtualX = mouse->left;
    mouse->virtualY = mouse->top;
}

int buttonState(const Button& button, int old, int raw, uint32_t& pressed) {
    const bool isDown = raw & button.raw;
    if (!(old & (button.press | button.held))) {
        if (!isDown) return 0;
        pressed = tickCount();
        return button.press;
    }
    if (!isDown) return button.release;
    if (timerElapsed(pressed) <= buttonRepeat) return button.held;
    pressed = tickCount();
    return button.held | button.press;
}

int rawButtonsOf(const MouseReading& reading) {
    return (reading.left ? 1 : 0) | (reading.right ? 2 : 0);
}

void setButtons(int raw) {
    mouse->isUnseen = true;
    mouse->rawButtons = raw;
    mouse->buttons = buttonState(leftButton, mouse->buttons, raw, mouse->leftPressed) |
                     buttonState(rightButton, mouse->buttons, raw, mouse->rightPressed);
}

// The player has lost the pointer: what is pressed ends without a release.
void endButtons() {
    mouse->nextButtons.reset();
    mouse->buttons = mouse->rawButtons = mouse->ignored = 0;
}

// He has it back. What he did without it is for nobody, not even when he lets go now.
void beginButtons() {
    endButtons();
    mouse->ignored = rawButtonsOf(DirectInput::get().forgetClicks());
}

// The second click of a double click, whose first has led to another screen.
bool isForLastScreen(int raw, int dx, int dy) {
    mouse->wayFromPress += std::abs(dx) + std::abs(dy);
    if (!(raw & ~mouse->rawButtons & leftButton.raw)) return false;
    const int way = std::exchange(mouse->wayFromPress, 0);
    const uint32_t pause = timerElapsed(std::exchange(mouse->lastPress, tickCount()));
    return std::exchange(mouse->isNewScreen, false) && way < doubleClickWay && pause < doubleClick;
}

void endAnimation() {
    if (mouse->animation.frames) inputRemoveBackgroundTask(mouseAnimateTask);
    mouse->animation = {};
}

void drawOwnPointer() {
    const uint8_t black = colorRgb15ToIndex(0), grey = colorRgb15ToIndex(8 << 10 | 8 << 5 | 8),
                  white = colorRgb15ToIndex(31 << 10 | 31 << 5 | 31);
    std::ranges::transform(ownPointer, mouse->ownImage.begin(), [&](char pixel) {
        return pixel == 'G' ? grey : pixel == 'W' ? white : black;
    });
    mouse->ownTransparent = black;
}

}  // namespace

int mouseInit() {
    mouse->hidden = true;
    mouse->started = mouse->frozen = mouse->lifted = false;
    if (mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0) == -1) return -1;
    // Without the focus it can't be had yet; the window's activation tries again.
    dinputAcquireMouse();
    mouse->started = true;
    mouse->left = ScreenRect.x2 / 2;
    mouse->top = ScreenRect.y2 / 2;
    resetVirtualPosition();
    mouse->restsSince = tickCount();
    return 0;
}

void mouseExit() {
    dinputUnacquireMouse();
    endAnimation();
    mouse->saveBuffer.reset();
    mouse->started = false;
    mouse->hidden = true;
}

void mouseUpdate() {
    // The tick calls this, too, and the windows have to see each step.
    if (!mouse->started || mouse->isUnseen) return;
    if (mouse->hidden || mouse->frozen) {
        mouse->lifted = false;  // nobody has put it back
        return endButtons();
    }
    if (mouse->nextButtons) return setButtons(*std::exchange(mouse->nextButtons, {}));
    const std::optional<MouseReading> reading = dinputReadMouse();
    if (!reading) return endButtons();
    int raw = rawButtonsOf(*reading);
    mouse->ignored &= raw;
    raw &= ~mouse->ignored;
    int dx = static_cast<int>(reading->dx * mouse->speed);
    int dy = static_cast<int>(reading->dy * mouse->speed);
    if (reading->place && reading->place != std::exchange(mouse->place, reading->place)) {
        int x, y;
        mouseGetPosition(x, y);
        dx = reading->place->x - x;
        dy = reading->place->y - y;
    }
    if (isForLastScreen(raw, dx, dy)) {
        mouse->ignored |= leftButton.raw;
        raw &= ~leftButton.raw;
    }
    if (!inputIsPlayingBack()) {
        mouseMove(dx, dy, raw);
        return;
    }
    const bool stopped = (raw != 0 && inputPlaybackInterrupt(playbackStopsOnButton)) ||
                         ((dx != 0 || dy != 0) && inputPlaybackInterrupt(playbackStopsOnMovement));
    if (!stopped) mouseMove(0, 0, mouse->rawButtons);
}

void mouseMove(int dx, int dy, int rawButtons) {
    if (!mouse->started || mouse->hidden) return;
    if (dx == 0 && dy == 0 && rawButtons == mouse->rawButtons) {
        if (rawButtons == 0) {
            if (!mouse->atRest) mouse->restsSince = tickCount();
            mouse->atRest = true;
            mouse->buttons = 0;
            return;
        }
    } else {
        inputRecordMouse(dx, dy, rawButtons);
    }
    mouse->atRest = false;
    if (dx == 0 && dy == 0) return setButtons(rawButtons);
    // A window's button answers only a pointer that it has seen coming.
    if (rawButtons != mouse->rawButtons) mouse->nextButtons = rawButtons;
    setButtons(mouse->rawButtons);

    const Rect old = cursorRect();
    mouse->left += static_cast<int16_t>(dx);
    mouse->top += static_cast<int16_t>(dy);
    keepHotSpotOnScreen();
    winsysRefreshScreenRect(old);
    mouseShowCursor();
    resetVirtualPosition();
}

int mouseSetShape(const uint8_t* image, int width, int height, int stride, int hotX, int hotY,
                  uint8_t transparent) {
    if (!image) {
        drawOwnPointer();  // in the colours of today's palette
        return mouseSetShape(mouse->ownImage.data(), ownSize, ownSize, ownSize, 1, 1,
                             mouse->ownTransparent);
    }
    if (width < 1 || height < 1) return -1;
    Shape& shape = mouse->shape;
    const bool wasShown = mouse->started && !mouse->hidden;
    mouseLiftCursor();
    if (!mouse->saveBuffer || width != shape.width || height != shape.height) {
        PixelBuffer buffer = pixelBufferMake(width, height);
        if (!buffer) {
            if (wasShown) mouseShowCursor();
            return -1;
        }
        mouse->saveBuffer = std::move(buffer);
    }
    endAnimation();
    mouse->left += shape.hotX - hotX;
    mouse->top += shape.hotY - hotY;
    shape = {image, width, height, stride, hotX, hotY, transparent};
    keepHotSpotOnScreen();
    if (wasShown) mouseShowCursor();
    resetVirtualPosition();
    return 0;
}

int mouseGetShape(const uint8_t*& image, int& width, int& height, int& stride, int& hotX, int& hotY,
                  uint8_t& transparent) {
    const Shape& shape = mouse->shape;
    image = shape.image;
    width = shape.width;
    height = shape.height;
    stride = shape.stride;
    hotX = shape.hotX;
    hotY = shape.hotY;
    transparent = shape.transparent;
    return 0;
}

int mouseSetAnimatedShape(const uint8_t* frames, int frameCount, int firstFrame, int width,
                          int height, int hotX, int hotY, uint8_t transparent, int interval) {
    if (!frames || firstFrame < 0 || firstFrame >= frameCount) return -1;
    const uint8_t* image = frames + static_cast<ptrdiff_t>(firstFrame) * width * height;
    if (mouseSetShape(image, width, height, width, hotX, hotY, transparent) == -1) return -1;
    mouse->animation = {frames, frameCount, firstFrame, interval, tickCount()};
    inputAddBackgroundTask(mouseAnimateTask);
    return 0;
}

int mouseGetAnimatedShape(const uint8_t*& frames, int& frameCount, int& width, int& height,
                          int& hotX, int& hotY, uint8_t& transparent, int& interval) {
    if (!mouse->animation.frames) return -1;
    int stride;
    mouseGetShape(frames, width, height, stride, hotX, hotY, transparent);
    frames = mouse->animation.frames;
    frameCount = mouse->animation.count;
    interval = mouse->animation.interval;
    return 0;
}

void mouseAnimateTask(int) {
    Animation& animation = mouse->animation;
    if (!animation.frames ||
        static_cast<int64_t>(timerElapsed(animation.lastFrame)) < animation.interval)
        return;
    animation.lastFrame = tickCount();
    animation.index = (animation.index + 1) % animation.count;
    Shape& shape = mouse->shape;
    shape.image =
        animation.frames + static_cast<ptrdiff_t>(animation.index) * shape.width * shape.height;
    if (!mouse->hidden) mouseShowCursor();
}

int mouseShowCursor() {
    if (!mouse->started) return 0;
    const Shape& shape = mouse->shape;
    const bool wasHidden = std::exchange(mouse->hidden, false);
    if (wasHidden && !std::exchange(mouse->lifted, false)) beginButtons();
    Rect visible;
    if (rectIntersect(cursorRect(), ScreenRect, visible) != 0) return 0;
    const int x = visible.x1 - mouse->left, y = visible.y1 - mouse->top;
    if (screenBlitTransparent && wasHidden)
        return screenBlitTransparent(shape.image, shape.stride, shape.height, x, y, visible.width(),
                                     visible.height(), visible.x1, visible.y1, shape.transparent);

    uint8_t* under = mouse->saveBuffer.get();
    winsysRedrawUnderCursor(under);
    for (int row = 0; row < shape.height; ++row) {
        const uint8_t* from = shape.image + static_cast<ptrdiff_t>(row) * shape.stride;
        uint8_t* to = under + static_cast<ptrdiff_t>(row) * shape.width;
        for (int column = 0; column < shape.width; ++column)
            if (from[column] != shape.transparent) to[column] = from[column];
    }
    return screenBlitPlain
               ? screenBlitPlain(under, shape.width, shape.height, x, y, visible.width(),
                                 visible.height(), visible.x1, visible.y1)
               : 0;
}

int mouseHideCursor() {
    if (!mouse->started) return 0;
    mouse->lifted = false;
    if (std::exchange(mouse->hidden, true)) return 1;
    winsysRefreshScreenRect(cursorRect());
    return 0;
}

void mouseLiftCursor() {
    if (mouse->started && !mouse->hidden) mouse->lifted = mouseHideCursor() == 0;
}

bool mouseIsHidden() { return mouse->hidden; }
bool mouseIsStarted() { return mouse->started; }
void mouseFreeze() { mouse->frozen = true; }
void mouseUnfreeze() {
    if (std::exchange(mouse->frozen, false)) beginButtons();
}
bool mouseIsFrozen() { return mouse->frozen; }
void mouseBeginScreen() {
    beginButtons();
    mouse->isNewScreen = true;
}

void mouseGetPosition(int& x, int& y) {
    x = mouse->left + mouse->shape.hotX;
    y = mouse->top + mouse->shape.hotY;
}

void mouseSetPosition(int x, int y) {
    mouse->left = mouse->virtualX = x - mouse->shape.hotX;
    mouse->top = mouse->virtualY = y - mouse->shape.hotY;
    keepHotSpotOnScreen();
}

void mouseGetHotSpot(int& x, int& y) {
    x = mouse->shape.hotX;
    y = mouse->shape.hotY;
}

void mouseSetHotSpot(int x, int y) {
    const bool wasShown = mouse->started && !mouse->hidden;
    mouseLiftCursor();
    mouse->left += std::exchange(mouse->shape.hotX, x) - x;
    mouse->top += std::exchange(mouse->shape.hotY, y) - y;
    resetVirtualPosition();
    if (wasShown) mouseShowCursor();
}

void mouseGetCursorRect(Rect& rect) { rect = cursorRect(); }

int mouseCursorOverlaps(int x1, int y1, int x2, int y2) {
    return mouse->started && cursorRect().meets({x1, y1, x2, y2});
}

int mouseInRect(int x1, int y1, int x2, int y2) {
    int x, y;
    mouseGetPosition(x, y);
    return mouse->started && Rect{x1, y1, x2, y2}.contains(x, y);
}

int mouseGetButtons() { return mouse->buttons; }
bool mouseIsButtonDown() { return mouse->rawButtons != 0; }
void mouseWasSeen() { mouse->isUnseen = false; }
bool mouseButtonFollows() { return mouse->nextButtons.has_value(); }

void mouseGetRawState(int& x, int& y, int& buttons) {
    DirectInput::get().forgetClicks();
    const auto reading = dinputReadMouse();
    buttons =
        reading ? rawButtonsOf(*reading) : mouseGetButtons() & (mouseLeftPress | mouseRightPress);
    x = mouse->virtualX += reading ? reading->dx : 0;
    y = mouse->virtualY += reading ? reading->dy : 0;
}

void mouseSetSensitivity(double factor) {
    if (factor > 0 && factor < 2) mouse->speed = factor;
}
double mouseGetSensitivity() { return mouse->speed; }

uint32_t mouseStillTime() {
    if (mouse->atRest && mouse->started && !mouse->hidden && !mouse->frozen)
        return timerElapsed(mouse->restsSince);
    mouse->atRest = false;
    return 0;
}
int mouseTakeStill() { return std::exchange(mouse->atRest, false); }
