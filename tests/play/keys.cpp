// Shows which characters, keys and mouse events arrive, and prints a line for each:
//     play_keys [LAYOUT]      0 English, 1 French, 2 German, 3 Italian, 4 Spanish
// Esc and the window's close button end it.
#include "base/text.h"
#include "platform/files.h"
#include "platform/window.h"
#include "tools/formats/fonts.h"
#include "tools/formats/palette.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/entry.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"
#include "Wbx/mouse.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <cstdio>
#include <deque>

namespace {

bool makeFont() {
    const auto font = make::drawFont(make::findFont("DejaVuSans.ttf"), 16, make::FontKind::bitmap);
    if (!font) return false;
    const Bytes bytes = make::packBitmapFont(*font);
    const auto file = Files::get().open("font0.fon", "wb");
    return file && file->write(bytes.data(), bytes.size()) == bytes.size() && file->close();
}

void setColours() {
    ColorPalette palette;
    size_t at = 0;
    for (const make::Colour& colour : make::sharedPalette())
        for (const uint8_t value : {colour.r, colour.g, colour.b}) palette[at++] = value;
    colorBuildTablesAndSet(palette);
    winsysResetColorScheme();
    mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0);
}

std::string describe(int code) {
    if (code > 32 && code < 256) return textFormat("key %d %c", code, code);
    return textFormat("key %d 0x%X", code, static_cast<unsigned>(code));
}

void show(int window, std::string line) {
    static std::deque<std::string> lines;
    std::printf("%s\n", line.c_str());
    lines.push_back(std::move(line));
    if (lines.size() > 20) lines.pop_front();
    winsysWindowFillRect(window, 0, 0, 400, 440, colorFill);
    for (size_t i = 0; i < lines.size(); ++i)
        winsysWindowPrint(window, lines[i], 380, 10, 10 + static_cast<int>(i) * 20, colorMessage);
    winsysWindowDraw(window);
}

void watch(int layout) {
    kbSetLayout(layout);
    const int window = winsysWindowCreate(120, 20, 400, 440, colorFill, {});
    winsysWindowShow(window);
    mouseShowCursor();
    inputSetPauseKey(-1, nullptr);
    inputSetActivateCallback([&](int active) { show(window, textFormat("active %d", active)); });
    show(window, "ready");
    while (!inputQuitRequested()) {
        const int code = winsysPollInput();
        int x, y;
        inputGetEventMouse(x, y);
        if (code == eventMouse)
            show(window, textFormat("mouse %d,%d buttons 0x%X", x, y,
                                    static_cast<unsigned>(mouseGetButtons())));
        else if (code != eventNone)
            show(window, describe(code));
        if (code == keyEscape) break;
        frameWait();
    }
    std::printf("%s\n", inputQuitRequested() ? "closed" : "escaped");
}

void keysMain(int argc, const char* const* argv) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    if (!makeFont()) std::printf("no font\n");
    winsysSetTitle("Keys");
    const int error = winsysStart(videoSetMode640x480, {});
    if (error != 0) {
        std::printf("winsysStart: %d\n", error);
        return;
    }
    setColours();
    watch(argc > 1 ? textLeadingInt(argv[1]) : 0);
    winsysExit();
}

}  // namespace

int main(int argc, char** argv) {
    std::string commandLine;
    for (int i = 1; i < argc; ++i) commandLine += std::string(argv[i]) + " ";
    return WinMain(commandLine, keysMain) == 1 ? 0 : 1;
}
