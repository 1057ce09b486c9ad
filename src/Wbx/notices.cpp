#include "Wbx/notices.h"

#include "base/ref.h"
#include "base/state.h"
#include "platform/clock.h"
#include "Wbx/buttons.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <deque>

namespace {

constexpr int noticeSlots = 5;

struct Notice {
    uint32_t start = 0;
    int slot = 0;
    Ref<WinsysWindow> window;
};

struct Notices {
    std::deque<Notice> live;  // oldest first
    std::array<bool, noticeSlots> slotUsed{};
    uint32_t duration = 3000;
    bool inTask = false;

    Ref<WinsysWindow> debugWindow;
    int column = 0, row = 0;  // of the next debug character
};

ProgramState<Notices> notices;

void removeNotice(std::deque<Notice>::iterator notice) {
    const Notice gone = *notice;
    notices->live.erase(notice);
    notices->slotUsed[static_cast<size_t>(gone.slot)] = false;
    if (notices->live.empty()) inputRemoveBackgroundTask(winsysNoticeTask);
    if (gone.window) winsysWindowDelete(gone.window->id);
}

constexpr Rect debugTitle{8, 8, 291, 0};  // one line high
constexpr Rect debugText{9, 26, 290, 160};

void openDebugWindow() {
    const int window = winsysWindowCreate(80, 80, 300, 192, colorFill, WindowFlag::topLayer);
    notices->debugWindow = winsysWindowFind(window);
    if (!notices->debugWindow) return;
    const FontFunctions& font = fontCurrent();
    const int height = font.lineHeight(), titleWidth = debugTitle.width();
    winsysWindowDrawBorder(window);
    winsysWindowFillRect(window, debugTitle.x1, debugTitle.y1, titleWidth, height, colorFace);
    winsysWindowPrint(window, "Debug", 0,
                      debugTitle.x1 + (titleWidth - font.stringWidth("Debug")) / 2, debugTitle.y1,
                      colorTitle | textNoBackground);
    winsysWindowDrawBevel(window, debugTitle.x1 - 1, debugTitle.y1 - 1, debugTitle.x2 + 1,
                          debugTitle.y1 + height, colorDark, colorLight);
    winsysWindowFillRect(window, debugText.x1, debugText.y1, debugText.width(), debugText.height(),
                         colorFace);
    winsysWindowDrawBevel(window, debugText.x1 - 1, debugText.y1 - 1, debugText.x2 + 1,
                          debugText.y2 + 1, colorDark, colorLight);
    const int close = winsysButtonAddText(window, (300 - font.stringWidth("Close") - 16) / 2,
                                          178 - height, -1, -1, -1, -1, "Close", {});
    winsysButtonSetProcs(close, {}, {}, {}, winsysDebugWindowClose);
    winsysButtonAdd(window, debugTitle.x1, debugTitle.y1, titleWidth, height, -1, -1, -1, -1,
                    nullptr, nullptr, nullptr, ButtonFlag::dragHandle);
    notices->column = debugText.x1;
    notices->row = debugText.y1;
}

void scrollDebugText(WinsysWindow& window, int lines) {
    uint8_t* first = window.buffer.get() + debugText.y1 * window.width + debugText.x1;
    const int kept = debugText.height() - lines;
    drawCopy(first + lines * window.width, debugText.width(), kept, window.width, first,
             window.width);
    winsysWindowFillRect(window.id, debugText.x1, debugText.y1 + kept, debugText.width(), lines,
                         colorFace);
}

}  // namespace

void winsysNoticeInit() {
    notices->live.clear();
    notices->slotUsed.fill(false);
}

int winsysNoticeShow(std::string_view text, int color) {
    const auto slot = std::ranges::find(notices->slotUsed, false);
    if (!winsysIsRunning() || slot == notices->slotUsed.end()) return -1;
    const FontFunctions& font = fontCurrent();
    const int bottom = ScreenRect.y2, margin = bottom > 478 ? 16 : 10;
    const int width = std::min(font.stringWidth(text) + 2 * margin, ScreenRect.width());
    const int height = font.lineHeight() + 2 * margin;
    const int index = static_cast<int>(slot - notices->slotUsed.begin());
    const int window =
        winsysWindowCreate(ScreenRect.x2 / 2 - width / 2, bottom / 4 + index * (bottom / 8), width,
                           height, colorFace, WindowFlag::topLayer);
    if (window == -1) return -1;
    winsysWindowDrawBorder(window);
    winsysWindowPrint(window, text, width - 2 * margin, margin, margin, color);
    const int button =
        winsysButtonAdd(window, 0, 0, width, height, -1, -1, -1, -1, nullptr, nullptr, nullptr, {});
    winsysButtonSetProcs(button, {}, {}, {}, winsysNoticeClick);
    winsysWindowDraw(window);

    *slot = true;
    notices->live.push_back({tickCount(), index, winsysWindowFind(window)});
    if (notices->live.size() == 1) inputAddBackgroundTask(winsysNoticeTask);
    return 0;
}

void winsysNoticeSetDuration(int milliseconds) {
    notices->duration = static_cast<uint32_t>(std::max(milliseconds, 0));
}

void winsysNoticeRemoveAll() {
    while (!notices->live.empty()) removeNotice(notices->live.begin());
}

void winsysNoticeTask(int) {
    if (notices->inTask) return;
    notices->inTask = true;
    while (!notices->live.empty() && timerElapsed(notices->live.front().start) >= notices->duration)
        removeNotice(notices->live.begin());
    notices->inTask = false;
}

void winsysNoticeClick(int button, int) {
    const int window = winsysButtonGetWindow(button);
    const auto clicked = std::ranges::find_if(notices->live, [&](const Notice& notice) {
        return notice.window && notice.window->id == window;
    });
    if (clicked != notices->live.end()) removeNotice(clicked);
}

int winsysDebugWindowPrint(std::string_view text) {
    if (!winsysIsRunning()) return -1;
    if (!notices->debugWindow) openDebugWindow();
    WinsysWindow* window = notices->debugWindow.get();
    if (!window) return -1;
    const FontFunctions& font = fontCurrent();
    const int height = std::min(font.lineHeight(), debugText.height());
    int& column = notices->column;
    int& row = notices->row;
    for (const char character : text) {
        const int advance = font.charWidth(static_cast<uint8_t>(character)) + font.spacing();
        if (character == '\n' || column + advance - 1 > debugText.x2 + 1) {
            column = debugText.x1;
            row += height;
        }
        while (row + height - 1 > debugText.y2) {
            scrollDebugText(*window, height);
            row -= height;
        }
        if (character == '\n') continue;
        winsysWindowPrint(window->id, {&character, 1}, 0, column, row,
                          colorTitle | textNoBackground);
        column += advance;
    }
    winsysWindowDraw(window->id);
    return 0;
}

void winsysDebugWindowClose(int, int) {
    if (notices->debugWindow) winsysWindowDelete(notices->debugWindow->id);
}

int winsysDebugWindowKey(int key) {
    const WinsysWindow* const debugWindow = notices->debugWindow.get();
    if (key != keyEscape || !debugWindow) return key;
    for (int i = winsysWindowCount(); i-- > 1;) {
        const WinsysWindow* const window = winsysWindowAtPosition(i);
        if (window == debugWindow) {
            winsysDebugWindowClose(0, 0);
            return eventNone;
        }
        if (window->flags.has(WindowFlag::modal)) break;
    }
    return key;
}
