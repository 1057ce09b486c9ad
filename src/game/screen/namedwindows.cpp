#include "game/screen/namedwindows.h"

#include "base/state.h"
#include "game/screen/widget.h"
#include "game/screen/windowimages.h"
#include "Wbx/color.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t selectionLimit = 16;
constexpr uint32_t alwaysSet = 0x101;  // the start flags, and a left edge on a multiple of 4

struct Selection {
    int index;
    std::string name;  // finds the window again when its slot was given up
};

struct NamedWindows {
    std::array<NamedWindow, namedWindowCount> slots;
    int current = -1;
    std::vector<Selection> selections;
    int screenWidth = 0, screenHeight = 0;
    NamedWindowHooks hooks;
    uint32_t regionGeneration = 0;
};

ProgramState<NamedWindows> windows;

bool isNamed(const NamedWindow& window, std::string_view name) {
    return window.live() && isScreenName(window.name, name);
}

int indexOf(std::string_view name) {
    for (int i = 0; i < namedWindowCount; ++i)
        if (isNamed(*nwinGetWindow(i), name)) return i;
    return -1;
}

// The current window comes first when it has the name.
int findWindow(std::string_view name) {
    const NamedWindow* current = nwinCurrentWindow();
    return current && isNamed(*current, name) ? windows->current : indexOf(name);
}

int makeCurrent(int index) {
    windows->current = index;
    if (const auto selected = windows->hooks.select) selected(index, *nwinGetWindow(index));
    return index;
}

int component(float fraction) {
    // Also false for what is not a number.
    if (!(fraction > 0)) return 0;
    return fraction >= 1 ? 31 : static_cast<int>(fraction * 31);
}

void scaleRegions(NamedWindow& window, int width, int height) {
    for (const auto& region : window.regions) {
        if (!region) continue;
        for (RegionPoint& point : region->vertices) {
            point.x = targetResized(point.x, window.width, width);
            point.y = targetResized(point.y, window.height, height);
        }
        regionComputeBounds(*region);
    }
}

}  // namespace

// ---- The table ----

void nwinForgetWindows() {
    for (NamedWindow& window : windows->slots) window = {};
}

int nwinCreate(std::string_view name, int x, int y, int width, int height, int color,
               WindowFlags flags) {
    const std::string kept(screenName(name));
    int index = indexOf(kept);
    if (index != -1) nwinDelete(kept);
    for (int i = 0; i < namedWindowCount && index == -1; ++i)
        if (!nwinGetWindow(i)->live()) index = i;
    if (index == -1) return -1;

    flags = flags | WindowFlags::fromWord(alwaysSet);
    if (const auto create = windows->hooks.create) create(index, kept, flags);
    const int id = winsysWindowCreate(x, y, width, height, color, flags);
    if (id == -1) return -1;
    NamedWindow& window = *nwinGetWindow(index);
    window = {};
    window.name = kept;
    window.windowId = id;
    window.width = width;
    window.height = height;
    window.color = color;
    window.flags = flags;
    return index;
}

int nwinDelete(std::string_view name) {
    const std::string kept(name);  // it may be the window's own
    const int index = findWindow(kept);
    if (index == -1) return 0;
    NamedWindow& window = *nwinGetWindow(index);
    if (const auto close = windows->hooks.close) close(index, window.name);
    if (!window.live()) return 1;
    widgetFreeWindow(window.windowId);
    winsysWindowDelete(window.windowId);
    nwinRegionsChanged();
    // The slot is free before its buttons and regions go.
    const NamedWindow gone = std::exchange(window, {});
    return 1;
}

int nwinResize(std::string_view name, int x, int y, int width, int height) {
    const int index = findWindow(name);
    if (index == -1 || width < 1 || height < 1) return -1;
    NamedWindow& window = *nwinGetWindow(index);
    const int id = winsysWindowCreate(x, y, width, height, window.color, window.flags);
    if (id == -1) return -1;
    const int oldId = window.windowId;
    if (const uint8_t* old = winsysWindowGetBuffer(oldId))
        imageScale(winsysWindowGetBuffer(id), width, height, old, window.width, window.height);
    nwinMoveButtons(window, id, width, height);
    scaleRegions(window, width, height);
    // What widgets keep belongs to the old window, whose id is used again.
    widgetFreeWindow(oldId);
    winsysWindowDelete(oldId);
    window.windowId = id;
    window.width = width;
    window.height = height;
    window.scaleX = window.scaleY = 1;
    winsysWindowDraw(id);
    nwinShow();
    return 0;
}

int nwinScale(std::string_view name, int x, int y, int width, int height) {
    const int index = findWindow(name);
    if (index == -1) return -1;
    NamedWindow& window = *nwinGetWindow(index);
    const auto designSize = [](int size, float scale) {
        return std::max(static_cast<int>(static_cast<float>(size) / scale), 1);
    };
    const int designWidth = designSize(window.width, window.scaleX);
    const int designHeight = designSize(window.height, window.scaleY);
    if (nwinResize(name, x, y, width, height) != 0) return -1;
    window.scaleX = static_cast<float>(width) / static_cast<float>(designWidth);
    window.scaleY = static_cast<float>(height) / static_cast<float>(designHeight);
    return 0;
}

// ---- Selection ----

int nwinSelect(int index) {
    const NamedWindow* window = nwinGetWindow(index);
    if (!window || !window->live()) return 0;
    makeCurrent(index);
    return 1;
}

int nwinSelectByName(std::string_view name) {
    const int index = findWindow(name);
    return index == -1 || index == windows->current ? index : makeCurrent(index);
}

int nwinPushSelect(std::string_view name) {
    auto& selections = windows->selections;
    if (selections.size() >= selectionLimit) return -1;
    const int previous = windows->current;
    const NamedWindow* window = nwinGetWindow(previous);
    const Selection pushed{previous, window ? window->name : ""};
    if (nwinSelectByName(name) == -1) return -1;
    std::erase_if(selections, [&](const Selection& other) { return other.index == previous; });
    selections.push_back(pushed);
    return windows->current;
}

int nwinPopSelect() {
    auto& selections = windows->selections;
    if (selections.empty()) return -1;
    const Selection last = std::move(selections.back());
    selections.pop_back();
    const NamedWindow* window = nwinGetWindow(last.index);
    if (!window) return -1;
    const std::string name = window->live() ? window->name : last.name;
    return nwinSelectByName(name);
}

int nwinGetCurrent() { return windows->current; }
int nwinExists(std::string_view name) { return indexOf(name) != -1; }

const char* nwinGetName() {
    const NamedWindow* window = nwinCurrentWindow();
    return window ? window->name.c_str() : nullptr;
}

int nwinGetWbxId() { return nwinGetWbxIdOf(windows->current); }

int nwinGetWbxIdOf(int index) {
    const NamedWindow* window = nwinGetWindow(index);
    return window ? window->windowId : -1;
}

uint8_t* nwinGetBuffer() { return winsysWindowGetBuffer(nwinGetWbxId()); }

NamedWindow* nwinCurrentWindow() {
    NamedWindow* window = nwinGetWindow(windows->current);
    return window && window->live() ? window : nullptr;
}

NamedWindow* nwinGetWindow(int index) {
    return index >= 0 && index < namedWindowCount ? &windows->slots[static_cast<size_t>(index)]
                                                  : nullptr;
}

NamedWindow* nwinFindByWbxId(int windowId) {
    for (NamedWindow& window : windows->slots)
        if (window.live() && window.windowId == windowId) return &window;
    return nullptr;
}

// ---- Showing ----

namespace {

// Runs an operation on the current window; 0 when there is none.
template <class Operation>
int onCurrent(Operation operation) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    operation(window->windowId);
    return 1;
}

Rect currentRect() {
    Rect rect{0, 0, -1, -1};
    winsysWindowGetRect(nwinGetWbxId(), rect);
    return rect;
}

}  // namespace

int nwinShow() { return onCurrent(winsysWindowShow); }
int nwinHide() { return onCurrent(winsysWindowHide); }
int nwinRefresh() { return onCurrent(winsysWindowDraw); }

int nwinRefreshRect(int left, int top, int right, int bottom) {
    return onCurrent([&](int id) { winsysWindowDrawRect(id, {left, top, right, bottom}); });
}

int nwinRefreshRectOf(int index, int left, int top, int right, int bottom) {
    const int id = nwinGetWbxIdOf(index);
    if (id == -1) return 0;
    winsysWindowDrawRect(id, {left, top, right, bottom});
    return 1;
}

void nwinRedrawAbove(int index, const Rect& area) {
    const int id = nwinGetWbxIdOf(index);
    if (id != -1) winsysRefreshAbove(id, area);
}

int nwinGetWidth() { return nwinCurrentWindow() ? nwinCurrentWindow()->width : 0; }
int nwinGetHeight() { return nwinCurrentWindow() ? nwinCurrentWindow()->height : 0; }
int nwinGetX() { return currentRect().x1; }
int nwinGetY() { return currentRect().y1; }

int nwinGetRect(Rect& out) {
    return onCurrent([&](int id) { winsysWindowGetRect(id, out); });
}

int nwinContainsPoint(int x, int y) {
    // The right and bottom edge count as outside.
    const Rect rect = currentRect();
    return x >= rect.x1 && x < rect.x2 && y >= rect.y1 && y < rect.y2;
}

int nwinScreenWidth() { return windows->screenWidth; }
int nwinScreenHeight() { return windows->screenHeight; }
void nwinSetScreenSize(int width, int height) {
    windows->screenWidth = width;
    windows->screenHeight = height;
}

// ---- Fills ----

int nwinFill(float red, float green, float blue) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    winsysWindowFillRect(window->windowId, 0, 0, window->width, window->height,
                         nwinColorIndex(red, green, blue));
    return 1;
}

int nwinFillRect(int x, int y, int width, int height, float red, float green, float blue) {
    const NamedWindow* window = nwinCurrentWindow();
    if (!window) return 0;
    winsysWindowFillRect(window->windowId, window->pixelsX(x), window->pixelsY(y),
                         window->pixelsX(width), window->pixelsY(height),
                         nwinColorIndex(red, green, blue));
    return 1;
}

int nwinColorIndex(float red, float green, float blue) {
    return colorRgb15ToIndex(nwinColor15(red, green, blue));
}

int nwinColor15(float red, float green, float blue) {
    return component(red) << 10 | component(green) << 5 | component(blue);
}

// ---- Hooks ----

const NamedWindowHooks& nwinHooks() { return windows->hooks; }

void nwinSetHooks(NamedWindowHooks hooks) {
    NamedWindowHooks& current = windows->hooks;
    if (hooks.create) current.create = std::move(hooks.create);
    if (hooks.select) current.select = std::move(hooks.select);
    if (hooks.close) current.close = std::move(hooks.close);
    if (hooks.display) current.display = std::move(hooks.display);
}

uint32_t nwinRegionGeneration() { return windows->regionGeneration; }
void nwinRegionsChanged() { ++windows->regionGeneration; }
