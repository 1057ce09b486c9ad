#include "game/screen/dialog/frames.h"

#include "base/state.h"
#include "game/core/debug.h"
#include "game/picture/images.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowimages.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/mouse.h"

#include <algorithm>

namespace {

ProgramState<DialogLook> look;

void place(DialogWindowLook& window, int x, int y, int width, int height, std::string_view frame) {
    window.x = x;
    window.y = y;
    window.width = width;
    window.height = height;
    window.frame = frame;
}

int replyHeight(const DialogText& text, int width, int titleHeight) {
    if (look->reply.height != 0) return look->reply.height;
    const int lines = text ? nwinCountTextLines(*text, width - 2 * look->borderX) : 0;
    return lines * fontCurrent().lineHeight() + 2 * look->borderY + titleHeight;
}

int replyTop(int y, int height) {
    if (look->reply.y != 0) return look->reply.y;
    if (y == dialogCentered) return std::max(0, nwinScreenHeight() / 2 - height / 2);
    return std::min(y * nwinScreenHeight() / 480, nwinScreenHeight() - height);
}

}  // namespace

int DialogWindowLook::widthOrUsual() const {
    return width != 0 ? std::min(width, nwinScreenWidth()) : nwinScreenWidth() * 300 / 640;
}

int DialogWindowLook::colorIndex() const {
    constexpr int darkGrey = 8 << 10 | 8 << 5 | 8;
    return colorRgb15ToIndex(color.value_or(darkGrey));
}

const DialogLook& dialogLook() { return *look; }

void dialogSetReplyWindow(int x, int y, int width, int height, std::string_view frame) {
    place(look->reply, x, y, width, height, frame);
}

void dialogSetOptionWindow(int x, int y, int width, int height, std::string_view frame) {
    place(look->option, x, y, width, height, frame);
}

void dialogSetBorder(int, int) {
    debugPrint("I am overwriting your call to dialogSetBorder() with ZR values.\n");
    look->borderX = 24;
    look->borderY = 14;
}

void dialogSetScrollUp(DialogArrow arrow) { look->scrollUp = std::move(arrow); }
void dialogSetScrollDown(DialogArrow arrow) { look->scrollDown = std::move(arrow); }
void dialogSetSpacing(int pixels) { look->spacing = pixels; }

void dialogSetOptionColor(float red, float green, float blue) {
    look->option.color = nwinColor15(red, green, blue);
}

void dialogSetReplyColor(float red, float green, float blue) {
    look->reply.color = nwinColor15(red, green, blue);
}

void dialogSetOptionFlags(int justification) { look->option.justification = justification; }
void dialogSetReplyFlags(int justification) { look->reply.justification = justification; }

int dialogOpenWindow(const DialogText& title, const DialogText& text, int y, bool show,
                     int justification) {
    if (!title && !text) return 0;
    const int width = look->reply.widthOrUsual();
    const int titleHeight = title ? 2 * fontCurrent().lineHeight() : 0;
    const int height = std::min(replyHeight(text, width, titleHeight), nwinScreenHeight());
    if (height <= 0) return 0;
    const int x =
        look->reply.x != 0 ? look->reply.x : std::max(0, nwinScreenWidth() / 2 - width / 2);
    const int window = dialogCreateFramedWindow(x, replyTop(y, height), width, height,
                                                look->reply.colorIndex(), look->reply.frame);
    if (window == -1) return 0;

    const int flags = nwinGetTextFlags() | nwinGetTextColorIndex();
    if (title) {
        const int titleX = std::max(0, (width - fontCurrent().stringWidth(*title)) / 2);
        winsysWindowPrint(window, *title, 0, titleX, look->borderY, flags);
    }
    if (text)
        nwinPrintBoxIn(window, *text, width - 2 * look->borderX, height, look->borderX,
                       look->borderY + titleHeight, flags, justification);
    if (show) dialogShowWindow(window);
    mouseBeginScreen();
    return window;
}

int dialogCreateFramedWindow(int x, int y, int width, int height, int color,
                             std::string_view frame) {
    const int window = winsysWindowCreate(
        x, y, width, height, color,
        WindowFlags(WindowFlag::startFlags) | WindowFlag::topLayer | WindowFlag::transparent);
    if (window != -1) dialogPaintFrame(window, frame, color, !look->reply.color);
    return window;
}

void dialogPaintFrame(int window, std::string_view frame, int color, bool bevel) {
    const int width = winsysWindowGetWidth(window), height = winsysWindowGetHeight(window);
    if (const Image picture = frame.empty() ? Image{} : imageLoadRemapped(frame)) {
        nwinFill3x3(picture.pixels.data(), picture.width, picture.height,
                    winsysWindowGetBuffer(window), width, height);
        return;
    }
    winsysWindowFillRect(window, 0, 0, width, height, color);
    if (bevel) winsysWindowDrawBorder(window);
}

void dialogShowWindow(int window) {
    winsysWindowShow(window);
    winsysWindowDraw(window);
}

bool dialogClicked() { return mouseGetButtons() & mouseLeftRelease; }
