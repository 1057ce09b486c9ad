#include "game/screen/controls/control.h"

#include "game/picture/aaf.h"
#include "game/screen/controls/container.h"
#include "game/screen/namedwindows.h"
#include "Wbx/color.h"

#include <utility>

void ScreenControl::Detach() {
    for (const std::string& name : std::exchange(hotButtons_, {})) nwinDeleteButton(name);
}

void ScreenControl::SetHelp(std::string_view title, std::string_view text) {
    help_ = {std::string(title), std::string(text)};
}

void ScreenControl::addHotButton(const std::string& name, const ScreenArea& place,
                                 std::function<void(int event)> handler, bool helps) {
    hotButtons_.push_back(name);
    nwinAddHotButton(name, place.x, place.y, place.width, place.height, {});
    const auto callback = [self = Ref<ScreenControl>(this), handler, helps](int, int event) {
        if (!self) return;
        if (!screenContainer().IsHelpMode())
            handler(event);
        else if (helps && event == eventRelease)
            screenContainer().ShowHelp(*self);
    };
    nwinSetButtonCallback(name, callback, id);
}

bool ScreenRepeat::due() {
    constexpr uint64_t delayMs = 500, intervalMs = 150;
    const uint64_t now = tickCount64();
    if (now - pressed_ <= delayMs || now - repeated_ <= intervalMs) return false;
    repeated_ = now;
    return true;
}

void screenControlPrint(std::string_view text, int x, int y, int width, int color) {
    const NamedWindow* const window = nwinCurrentWindow();
    if (!window) return;
    aafPrint({nwinGetBuffer(), window->width, window->height, window->width, x, y}, text, width,
             color);
}

int screenControlBlack() { return colorRgb15ToIndex(0); }
