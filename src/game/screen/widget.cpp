#include "game/screen/widget.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/hud/keys/keys.h"
#include "game/picture/images.h"
#include "game/screen/textentry.h"
#include "game/screen/windowimages.h"
#include "game/sound/soundlib.h"
#include "Wbx/font.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <optional>

namespace {

struct StatusBar {
    Image full, empty;
    int window = -1, x = 0, y = 0;
    int current = 0, start = 0, end = 0;

    int within(double pixels) const { return pixels > 0 ? int(std::fmin(pixels, full.width)) : 0; }
};

struct Widgets {
    std::array<std::unique_ptr<ValueRegister>, 32> registers;
    std::optional<StatusBar> bar;
};
ProgramState<Widgets> widgets;

std::optional<float> numberOf(const ValueRegister& watched) {
    if (const auto* value = std::get_if<const int*>(&watched.value)) return float(**value);
    if (const auto* value = std::get_if<const float*>(&watched.value)) return **value;
    if (const auto* value = std::get_if<const FixedPoint*>(&watched.value))
        return float((*value)->value) / 65536;
    return std::nullopt;
}

std::string formatted(double value, RegisterOutput output) {
    if (output == RegisterOutput::real) return textFormat(" %f ", value);
    if (output == RegisterOutput::percent) return textFormat(" %6.2f%% ", value * 100);
    return textFormat(" %.0f ", std::trunc(value) + 0.0);  // the sum turns -0 into 0
}

void win_register_update(const ValueRegister& watched) {
    if (const auto* text = std::get_if<const std::string*>(&watched.value)) {
        winsysWindowPrint(watched.window, **text, 0, watched.x, watched.y, watched.textFlags);
    } else if (watched.output == RegisterOutput::custom) {
        if (const auto draw = watched.draw) draw();  // it may delete its register
    } else if (const auto number = numberOf(watched)) {
        winsysWindowPrint(watched.window, formatted(*number, watched.output), 0, watched.x,
                          watched.y, watched.textFlags | textRefresh);
    }
}

bool drawAndKeepSoundGoing() {
    widgetStatusBarDraw();
    soundServiceAll();
    return true;
}

}  // namespace

// Screens hand their keys to the edit line themselves, so the kit needs no key filter.
void uikitInit() { widgetInit(); }
void uikitShutdown() { widgetInit(); }

void widgetInit() {
    *widgets = {};
    widgetForgetTexts();
}

void widgetFreeWindow(int windowId) {
    widgetFreeWindowTexts(windowId);
    widgetRegisterFreeWindow(windowId);
    if (widgets->bar && widgets->bar->window == windowId) widgetStatusBarDelete();
}

void widgetPrintCentred(int windowId, std::string_view text, int y, int flags) {
    const int x = (winsysWindowGetWidth(windowId) - fontCurrent().stringWidth(text)) / 2;
    winsysWindowPrint(windowId, text, 0, x, y, flags);
}

// --- Value registers

int widgetRegisterAdd(ValueRegister added) {
    const auto free = std::ranges::find_if(widgets->registers, std::logical_not());
    if (free == widgets->registers.end()) return -1;
    *free = std::make_unique<ValueRegister>(std::move(added));
    return int(free - widgets->registers.begin());
}

ValueRegister* widgetRegisterGet(int slot) {
    return size_t(slot) < widgets->registers.size() ? widgets->registers[size_t(slot)].get()
                                                    : nullptr;
}

bool widgetRegisterDelete(int slot) {
    if (!widgetRegisterGet(slot)) return false;
    widgets->registers[size_t(slot)].reset();
    return true;
}

void widgetRegisterFreeWindow(int windowId) {
    for (auto& watched : widgets->registers)
        if (watched && watched->window == windowId) watched.reset();
}

void widgetRegisterUpdateAll() {
    for (const auto& watched : widgets->registers)
        if (watched) win_register_update(*watched);
}

void widgetRegisterTick() {
    for (const auto& watched : widgets->registers) {
        if (!watched || watched->output != RegisterOutput::custom) continue;
        if (const auto tick = watched->tick) tick();
    }
}

// --- The status bar

bool widgetStatusBarSet(int windowId, std::string_view fullPicture, std::string_view emptyPicture,
                        int x, int y) {
    if (widgets->bar) widgetStatusBarDelete();
    StatusBar bar{imageLoad(fullPicture), imageLoad(emptyPicture), windowId, x, y};
    if (!bar.full || !bar.empty) return false;
    if (bar.full.width != bar.empty.width || bar.full.height != bar.empty.height) {
        debugPrint("status bar dimensions not the same\n");
        return false;
    }
    widgets->bar = std::move(bar);
    keyEnableFunctions(false);
    return true;
}

void widgetStatusBarDelete() {
    widgets->bar.reset();
    keyEnableFunctions(true);
}

bool widgetStatusBarDraw() {
    if (!widgets->bar) return false;
    const StatusBar& bar = *widgets->bar;
    const int width = bar.full.width, height = bar.full.height;
    if (const WinsysWindow* window = winsysWindowFind(bar.window); window && window->buffer) {
        const ImageTarget target{window->buffer.get(), window->width, window->height};
        imageCopyCut({bar.empty.pixels.data(), width, height, width}, target, bar.x, bar.y);
        imageCopyCut({bar.full.pixels.data(), bar.within(bar.current), height, width}, target,
                     bar.x, bar.y);
        if (bar.x < window->width && bar.y < window->height)
            winsysWindowDrawRect(bar.window, rectOf(bar.x, bar.y, width, height));
    }
    keyEnableFunctions(false);
    return true;
}

bool widgetStatusBarUpdate(double from, double to) {
    if (!widgets->bar) return false;
    StatusBar& bar = *widgets->bar;
    bar.current = bar.start = bar.within(bar.full.width * from);
    bar.end = bar.within(bar.full.width * to);
    return drawAndKeepSoundGoing();
}

bool widgetStatusBarProgress(double fraction, CallPlace) {
    if (!widgets->bar) return false;
    StatusBar& bar = *widgets->bar;
    bar.current = bar.within(bar.start + std::trunc((bar.end - bar.start) * fraction));
    return drawAndKeepSoundGoing();
}

void widgetStatusBarGetRange(int& current, int& start, int& end) {
    const auto& bar = widgets->bar;
    current = bar ? bar->current : -1;
    start = bar ? bar->start : -1;
    end = bar ? bar->end : -1;
}

void widgetStatusBarSetRange(int current, int start, int end) {
    if (!widgets->bar) return;
    StatusBar& bar = *widgets->bar;
    bar.current = bar.within(current);
    bar.start = bar.within(start);
    bar.end = bar.within(end);
}

void widgetStatusBarReset(int fill, int end) {
    widgetStatusBarSetRange(fill, fill, end);
    widgetStatusBarDraw();
}
