#include "game/shell/screenshots.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/bufferaccess.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/picture/bmp.h"
#include "Wbx/video.h"

#include <bit>
#include <cstdio>

namespace {

constexpr int lastNumber = 9999;  // four digits

struct Screenshots {
    int next = 0;
};
ProgramState<Screenshots> screenshots;

BmpChannel channelOf(uint32_t mask) {
    const int shift = std::countr_zero(mask);
    return {mask >> shift, shift};
}

void save(int surface) {
    if (screenshots->next > lastNumber) return;
    const std::string name = textFormat("scrn%04d.bmp", screenshots->next++);
    const BufferAccess screen(surface);
    if (!screen) {
        std::fputs("Unable to lock buffer.\n", stdout);
        return;
    }
    if (!bmpWrite(name, screen.width(), screen.height(), d3d_BackBuffer().colourPitch,
                  screen.row(0), channelOf(screenPixelFormat.redMask),
                  channelOf(screenPixelFormat.greenMask), channelOf(screenPixelFormat.blueMask)))
        debugPrint("Unable to write %s.\n", name.c_str());
}

}  // namespace

void screenshotsCount() {
    constexpr std::string_view start = "scrn";
    int next = 0;
    for (const std::string_view name : fileListSorted("*.bmp"))
        if (name.starts_with(start))
            next =
                std::max(next, std::min(textLeadingInt(name.substr(start.size())), lastNumber) + 1);
    screenshots->next = next;
}

void screenshotSaveIfAsked() {
    if (!mainTakeScreenshotRequest()) return;
    const PausedGame paused;
    save(lockColour);
}

void screenshotSave() { save(lockFrontBuffer); }
