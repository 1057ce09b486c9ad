#include "Wbx/windows.h"

#include "base/random.h"
#include "base/state.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/entry.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/record.h"
#include "Wbx/video.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

struct Winsys {
    bool running = false;
    bool exiting = false;
    VideoModeSetter setter = nullptr;
    WinsysStartFlags startFlags;
    std::vector<std::unique_ptr<WinsysWindow>> stack;  // in drawing order, the screen first
    int background = 0;
    PixelBuffer backBuffer;  // of the screen's size
    bool composing = false;  // windows are put together in the back buffer
    bool inRedraw = false;   // a loop over all windows redraws an area
    DecorRandom random;
};

ProgramState<Winsys> winsys;

bool cursorIsShown() { return mouseIsStarted() && !mouseIsHidden(); }

bool cursorIsShownIn(const Rect& area) {
    return cursorIsShown() && mouseCursorOverlaps(area.x1, area.y1, area.x2, area.y2);
}

// Draws the pointer anew when something was drawn at its place.
void restoreCursor(const Rect& area) {
    if (cursorIsShownIn(area)) mouseShowCursor();
}

size_t positionOf(const WinsysWindow& window) {
    const auto& stack = winsys->stack;
    const auto found = std::ranges::find(stack, &window, &std::unique_ptr<WinsysWindow>::get);
    return static_cast<size_t>(found - stack.begin());
}

// Lifts a window as far as its layer allows.
void raise(WinsysWindow& window) {
    auto& stack = winsys->stack;
    const bool top = window.flags.has(WindowFlag::topLayer);
    for (size_t i = positionOf(window); i + 1 < stack.size(); ++i) {
        if (!top && stack[i + 1]->flags.has(WindowFlag::topLayer)) return;
        std::swap(stack[i], stack[i + 1]);
    }
}

// Lets every window refresh its part of a screen area, from the bottom up.
void redrawAll(const Rect& area, uint8_t* target) {
    const bool outer = std::exchange(winsys->inRedraw, true);
    for (size_t i = 0; i < winsys->stack.size(); ++i)
        winsysRefreshRect(*winsys->stack[i], area, target);
    winsys->inRedraw = outer;
}

void blitToScreen(const uint8_t* pixels, int pitch, const Rect& area) {
    if (screenBlitWindow)
        screenBlitWindow(pixels, pitch, area.height(), 0, 0, area.width(), area.height(), area.x1,
                         area.y1);
}

// A transparent window on the screen: all windows are put together first, so that it can be seen
// what lies below it.
void refreshTransparent(const Rect& area) {
    uint8_t* buffer = winsys->backBuffer.get();
    redrawAll(area, buffer);
    RectList parts{area};
    if (cursorIsShownIn(area)) {
        mouseShowCursor();
        Rect cursor;
        mouseGetCursorRect(cursor);
        parts = rectDifference(area, cursor);
    }
    for (const Rect& part : parts)
        blitToScreen(
            buffer + static_cast<ptrdiff_t>(part.y1 - area.y1) * area.width() + (part.x1 - area.x1),
            area.width(), part);
}

// Where the pieces of a refresh go: a picture of the area's size, or the screen through the back
// buffer or directly.
struct Destination {
    uint8_t* pixels = nullptr;  // null: straight to the screen
    int pitch = 0;
    int x = 0, y = 0;  // the screen position of the first pixel

    uint8_t* at(const Rect& piece) const {
        return pixels + static_cast<ptrdiff_t>(piece.y1 - y) * pitch + (piece.x1 - x);
    }
};

void copyPiece(const Destination& to, const uint8_t* source, int pitch, const Rect& piece,
               DrawCopy copy) {
    if (to.pixels)
        copy(source, piece.width(), piece.height(), pitch, to.at(piece), to.pitch);
    else
        blitToScreen(source, pitch, piece);
}

WinsysWindow* findWindow(int id) {
    for (const auto& window : winsys->stack)
        if (window->id == id) return window.get();
    return nullptr;
}

int smallestFreeId() {
    int id = 1;
    while (findWindow(id)) ++id;
    return id;
}

// Brings a move into the screen, and to a multiple of 4 when the window wants that.
void placeWindow(WinsysWindow& window, int x, int y) {
    const bool aligned = window.flags.has(WindowFlag::aligned);
    x = std::max(x, 0);
    y = std::max(y, 0);
    if (aligned) x = std::min(x, ScreenRect.x2) + 2;
    x = std::max(std::min(x, ScreenRect.x2 - window.width + 1), 0);
    y = std::max(std::min(y, ScreenRect.y2 - window.height + 1), 0);
    if (aligned) x &= ~3;
    window.rect = rectOf(x, y, window.width, window.height);
}

// A window has moved: it is drawn at its new place, and then what it has uncovered.
void redrawMoved(WinsysWindow& window, const Rect& old) {
    winsysRefreshRect(window, window.rect, nullptr);
    for (const Rect& part : rectDifference(old, window.rect)) winsysRefreshScreenRect(part);
}

// The colour module starts with "color.pal". Without it the tables are built from what is shown.
bool startColors() {
    colorSetFileHooks({winsysFileOpenHook, winsysFileReadHook, winsysFileCloseHook});
    colorSetAllocators({memAlloc, memRealloc, memFree});
    if (colorInit()) return true;
    ColorPalette palette;
    std::ranges::transform(colorGetPalette(), palette.begin(),
                           [](uint8_t value) { return static_cast<uint8_t>(value * 4); });
    return colorBuildTables(palette) == 0;
}

PixelBuffer makeBackBuffer() { return pixelBufferMake(ScreenRect.width(), ScreenRect.height()); }

void sizeScreenWindow(WinsysWindow& window) {
    window.rect = ScreenRect;
    window.width = window.rect.width();
    window.height = window.rect.height();
}

int startScreen(VideoModeSetter setter, WinsysStartFlags flags) {
    winsys->setter = setter;
    const int mode = setter();
    if (mode == -1) return winsysNoVideoMode;
    if (mode == winsysModeStopped) return winsysModeStopped;
    if (flags.has(WinsysStartFlag::backBuffer) && !(winsys->backBuffer = makeBackBuffer()))
        return winsysNoMemory;
    if (!startColors()) return winsysNoMemory;
    winsysAddExitHook();
    if (inputInit(static_cast<int>(flags.word() & 0x200)) != 0) return winsysNoInput;
    winsysNoticeInit();
    return winsysOk;
}

}  // namespace

WinsysWindow::WinsysWindow() = default;

WinsysWindow::~WinsysWindow() {
    for (const auto& button : buttons) winsysButtonFree(*button);
}

// ---- Start and end ----

int winsysStart(VideoModeSetter setter, WinsysStartFlags flags) {
    if (winsysIsSecondInstance()) return winsysSecondInstance;
    if (winsysGetTitle().empty()) return winsysNoTitle;
    if (winsys->running) return winsysAlreadyStarted;
    if (dbCount() == 0 && !dbOpen(std::nullopt, "", "")) return winsysNoDatabase;
    if (fontInit() != 0) return winsysNoFont;
    if (const int error = startScreen(setter, flags); error != winsysOk) {
        videoShutdown();
        winsys->backBuffer.reset();
        fontExit();
        return error;
    }
    auto screen = std::make_unique<WinsysWindow>();
    sizeScreenWindow(*screen);
    winsys->stack.clear();
    winsys->stack.push_back(std::move(screen));
    winsys->composing = winsys->inRedraw = false;
    winsys->background = 0;
    winsys->startFlags = flags;
    winsysResetColorScheme();
    winsys->running = true;
    [[maybe_unused]] static const int registered = std::atexit(winsysExit);
    return winsysOk;
}

void winsysExit() {
    if (!winsys->running || std::exchange(winsys->exiting, true)) return;
    winsysNoticeRemoveAll();
    while (!winsys->stack.empty()) winsys->stack.pop_back();
    winsysResetColorScheme();
    winsys->backBuffer.reset();
    videoShutdown();
    inputExit();
    fontExit();
    colorFreeShadeTables();
    winsys->running = false;
    winsysReleaseTitle();
    winsys->exiting = false;
}

int winsysIsRunning() { return winsys->running; }

int winsysChangeVideoMode(VideoModeSetter setter) {
    if (!winsys->running) return winsysNotStarted;
    const auto tooBig = [](const auto& window) {
        return window->id != 0 &&
               (window->width > ScreenRect.width() || window->height > ScreenRect.height());
    };
    // The back buffer fits the old screen until it is made anew.
    const bool composing = std::exchange(winsys->composing, false);
    int result = winsysOk;
    if (setter() == -1) {
        result = winsysNoVideoMode;
    } else if (std::ranges::any_of(winsys->stack, tooBig)) {
        result = winsysWindowTooBig;
    } else if (winsys->startFlags.has(WinsysStartFlag::backBuffer)) {
        if (PixelBuffer buffer = makeBackBuffer())
            winsys->backBuffer = std::move(buffer);
        else
            result = winsysNoMemory;
    }
    if (result == winsysOk)
        winsys->setter = setter;
    else
        winsys->setter();

    winsys->composing = composing;
    sizeScreenWindow(*winsys->stack.front());
    colorSetPalette(colorGetPalette());
    winsysRefreshRect(*winsys->stack.front(), ScreenRect, nullptr);
    for (size_t i = 1; i < winsys->stack.size(); ++i) {
        const WinsysWindow& window = *winsys->stack[i];
        winsysWindowMove(window.id, window.rect.x1, window.rect.y1);
    }
    return result;
}

// ---- Windows ----

int winsysWindowCreate(int x, int y, int width, int height, int color, WindowFlags flags) {
    if (!winsys->running || winsys->stack.size() >= maxWindows || width < 1 || height < 1 ||
        width > ScreenRect.width() || height > ScreenRect.height())
        return -1;
    auto made = std::make_unique<WinsysWindow>();
    made->buffer = pixelBufferMake(width, height);
    if (!made->buffer) return -1;
    if (flags.has(WindowFlag::startFlags))
        flags = flags | WindowFlags::fromWord(winsys->startFlags.word());
    WinsysWindow& window = *made;
    window.id = smallestFreeId();
    window.flags = flags;
    window.width = width;
    window.height = height;
    window.textureX = winsys->random.next() * 2;
    window.textureY = winsys->random.next() * 2;
    window.fillColor = winsysColorIndex(color);
    placeWindow(window, x, y);

    auto& stack = winsys->stack;
    auto place = stack.end();
    if (!flags.has(WindowFlag::topLayer))
        while (place != stack.begin() + 1 && place[-1]->flags.has(WindowFlag::topLayer)) --place;
    stack.insert(place, std::move(made));
    winsysWindowFillRect(window.id, 0, 0, width, height, window.fillColor);
    return window.id;
}

void winsysWindowDelete(int id) {
    WinsysWindow* window = id > 0 ? findWindow(id) : nullptr;
    if (!window) return;
    auto& stack = winsys->stack;
    const auto place = stack.begin() + static_cast<ptrdiff_t>(positionOf(*window));
    // It leaves the stack first, so that nobody finds it while its buttons go.
    const std::unique_ptr<WinsysWindow> gone = std::move(*place);
    stack.erase(place);
    winsysRefreshScreenRect(gone->rect);
}

void winsysWindowShow(int id) {
    WinsysWindow* window = findWindow(id);
    if (!window) return;
    const bool wasHidden = window->flags.has(WindowFlag::hidden);
    window->flags.clear(WindowFlag::hidden);
    const bool raised = id != 0 && window != winsys->stack.back().get() &&
                        !window->flags.has(WindowFlag::neverRaised);
    if (raised) raise(*window);
    if (raised || wasHidden) winsysRefreshRect(*window, window->rect, nullptr);
}

void winsysWindowHide(int id) {
    WinsysWindow* window = findWindow(id);
    if (!window || window->flags.has(WindowFlag::hidden)) return;
    window->flags.set(WindowFlag::hidden);
    winsysRefreshScreenRect(window->rect);
}

void winsysWindowMove(int id, int x, int y) {
    WinsysWindow* window = findWindow(id);
    if (!window) return;
    const Rect old = window->rect;
    placeWindow(*window, x, y);
    if (window->flags.has(WindowFlag::hidden)) return;
    winsysRefreshRect(*window, window->rect, nullptr);
    winsysRefreshScreenRect(old);
}

void winsysDragWindow(int id) {
    if (id == 0) return;
    winsysWindowShow(id);
    const Ref<WinsysWindow> window = findWindow(id);
    const auto update = [] {
        mouseWasSeen();  // by nobody, but a button that is held must come up one day
        inputRunBackgroundTasks();
        if (inputRecordUpdate() != 3) mouseUpdate();
    };
    int x, y;  // where the button went down: the pointer may have moved on since
    mouseGetPosition(x, y);
    // The tasks may use the release up, hide the pointer or delete the window, so it is the button
    // that counts and not its event.
    update();
    while (window && !mouseIsHidden() && mouseIsButtonDown() && !inputQuitRequested()) {
        inputPumpMessages();
        frameWait();
        update();
        const int fromX = x, fromY = y;
        mouseGetPosition(x, y);
        if (!window) return;
        const Rect old = window->rect;
        const int dx = std::clamp(x - fromX, ScreenRect.x1 - old.x1, ScreenRect.x2 - old.x2);
        const int dy = std::clamp(y - fromY, ScreenRect.y1 - old.y1, ScreenRect.y2 - old.y2);
        if (dx == 0 && dy == 0) continue;
        window->rect = {old.x1 + dx, old.y1 + dy, old.x2 + dx, old.y2 + dy};
        if (!window->flags.has(WindowFlag::hidden)) redrawMoved(*window, old);
    }
    if (window && window->flags.has(WindowFlag::aligned) && window->rect.x1 % 4 != 0)
        winsysWindowMove(window->id, window->rect.x1, window->rect.y1);
}

// ---- To the screen ----

void winsysWindowDraw(int id) {
    if (WinsysWindow* window = findWindow(id)) winsysRefreshRect(*window, window->rect, nullptr);
}

void winsysWindowDrawRect(int id, const Rect& area) {
    WinsysWindow* window = findWindow(id);
    Rect inside;
    if (!window || rectIntersect(area, rectOf(0, 0, window->width, window->height), inside) != 0)
        return;
    const int x = window->rect.x1, y = window->rect.y1;
    winsysRefreshRect(*window, {inside.x1 + x, inside.y1 + y, inside.x2 + x, inside.y2 + y},
                      nullptr);
}

void winsysRefreshRect(WinsysWindow& window, const Rect& area, uint8_t* target) {
    if (!winsys->running || window.flags.has(WindowFlag::hidden)) return;
    const bool composing = winsys->composing;
    Rect visible;
    if (area.empty() || rectIntersect(area, window.rect, visible) != 0) return;
    if (composing && !winsys->inRedraw && !target && window.flags.has(WindowFlag::transparent)) {
        refreshTransparent(visible);
        return;
    }

    RectList pieces{visible};
    for (size_t i = positionOf(window) + 1; i < winsys->stack.size(); ++i) {
        WinsysWindow& above = *winsys->stack[i];
        if (above.flags.has(WindowFlag::hidden) || !above.rect.meets(visible)) continue;
        if (composing && above.flags.has(WindowFlag::transparent)) {
            if (winsys->inRedraw) continue;
            winsysRefreshRect(above, above.rect, nullptr);
        }
        rectListSubtract(pieces, above.rect);
    }
    const bool toScreen = !target || target == winsys->backBuffer.get();
    if (toScreen && cursorIsShown()) {
        Rect cursor;
        mouseGetCursorRect(cursor);
        rectListSubtract(pieces, cursor);
    }

    Destination to;
    if (target)
        to = {target, area.width(), area.x1, area.y1};
    else if (composing)
        to = {winsys->backBuffer.get(), ScreenRect.width(), ScreenRect.x1, ScreenRect.y1};
    const DrawCopy copy =
        composing && window.flags.has(WindowFlag::transparent) ? window.drawFunc : drawCopy;
    std::vector<uint8_t> plain;
    for (const Rect& piece : pieces) {
        if (window.buffer) {
            winsysDrawWindowButtons(window, piece);
            const int x = piece.x1 - window.rect.x1, y = piece.y1 - window.rect.y1;
            copyPiece(to, window.buffer.get() + static_cast<ptrdiff_t>(y) * window.width + x,
                      window.width, piece, copy);
        } else {
            plain.assign(static_cast<size_t>(piece.width()) * static_cast<size_t>(piece.height()),
                         static_cast<uint8_t>(winsys->background));
            copyPiece(to, plain.data(), piece.width(), piece, drawCopy);
        }
        if (!target && composing) blitToScreen(to.at(piece), to.pitch, piece);
    }
    if (!winsys->inRedraw && !target) restoreCursor(visible);
}

void winsysRefreshScreenRect(const Rect& area) {
    if (!winsys->running) return;
    redrawAll(area, nullptr);
    restoreCursor(area);
}

void winsysRefreshAbove(int id, const Rect& area) {
    const WinsysWindow* window = findWindow(id);
    if (!window) return;
    for (size_t i = positionOf(*window) + 1; i < winsys->stack.size(); ++i)
        winsysRefreshRect(*winsys->stack[i], area, nullptr);
}

void winsysRedrawUnderCursor(uint8_t* target) {
    if (!winsys->running) return;
    Rect cursor;
    mouseGetCursorRect(cursor);
    redrawAll(cursor, target);
}

// ---- Questions ----

WinsysWindow* winsysWindowFind(int id) { return winsys->running ? findWindow(id) : nullptr; }

uint8_t* winsysWindowGetBuffer(int id) {
    const WinsysWindow* window = winsysWindowFind(id);
    return window ? window->buffer.get() : nullptr;
}

int winsysWindowGetWidth(int id) {
    const WinsysWindow* window = winsysWindowFind(id);
    return window ? window->width : -1;
}

int winsysWindowGetHeight(int id) {
    const WinsysWindow* window = winsysWindowFind(id);
    return window ? window->height : -1;
}

int winsysWindowGetRect(int id, Rect& out) {
    const WinsysWindow* window = winsysWindowFind(id);
    if (!window) return -1;
    out = window->rect;
    return 0;
}

int winsysWindowAt(int x, int y) {
    for (size_t i = winsys->stack.size(); i-- > 1;)
        if (winsys->stack[i]->rect.contains(x, y)) return winsys->stack[i]->id;
    return 0;
}

int winsysWindowCount() { return static_cast<int>(winsys->stack.size()); }

WinsysWindow* winsysWindowAtPosition(int position) {
    return position >= 0 && position < winsysWindowCount()
               ? winsys->stack[static_cast<size_t>(position)].get()
               : nullptr;
}

// ---- Settings ----

void winsysSetBackgroundColor(int color) {
    if (!winsys->running) return;
    winsys->background = color;
    winsysRefreshRect(*winsys->stack.front(), ScreenRect, nullptr);
}

void winsysSetWindowDrawHook(int on) {
    if (winsys->backBuffer) winsys->composing = on != 0;
}

void winsysSetWindowDrawFunc(int id, DrawCopy function) {
    WinsysWindow* window = winsysWindowFind(id);
    if (window && window->flags.has(WindowFlag::transparent))
        window->drawFunc = function ? function : drawCopyTransparent;
}

// ---- Mouse ----

int winsysProcessButtons() {
    mouseWasSeen();
    if (!winsys->running) return -1;
    // Button procedures may close windows, this one or others.
    std::vector<Ref<WinsysWindow>> windows;
    for (size_t i = winsys->stack.size(); i-- > 1;) windows.push_back(winsys->stack[i].get());
    int value = -1;
    for (const Ref<WinsysWindow>& window : windows) {
        if (!window || window->flags.has(WindowFlag::hidden)) continue;
        const bool modal = window->flags.has(WindowFlag::modal);
        if (winsysProcessWindowButtons(*window, value) == 0 || modal) break;
    }
    return value;
}

// ---- Files for the colour module ----

void* winsysFileOpenHook(std::string_view name, uint32_t flags) {
    std::string mode = flags & 0x1 ? "w" : flags & 0x8 ? "a" : "r";
    if (flags & 0x4000)
        mode += 't';
    else if (flags & 0x8000)
        mode += 'b';
    return dbfOpen(name, mode).release();
}

size_t winsysFileReadHook(void* file, void* buffer, size_t count) {
    return dbfRead(buffer, 1, count, static_cast<DbFile*>(file));
}

void winsysFileCloseHook(void* file) { dbfClose(static_cast<DbFile*>(file)); }
