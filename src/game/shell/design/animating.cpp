#include "game/shell/design/animating.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/screen/namedbuttons.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/shell/design/designtools.h"
#include "Wbx/color.h"
#include "Wbx/dialogs.h"
#include "Wbx/font.h"

#include <algorithm>
#include <string>

namespace {

constexpr std::string_view windowName = "animating window", label = "-- Animating --";
constexpr std::string_view defaultFolder = "anim";
constexpr int longestFolder = 15;
constexpr int buttonWidth = 50, labelY = 2;

// 16.16 fixed point, 1 is the colour itself.
constexpr int normal = 0x10000, brightest = 0x20000, pulseStep = 0x1999;

struct Animating {
    bool on = false;
    int limiterBefore = 1;
    std::string folder;
    int frame = 0;
    int window = -1;
    int intensity = normal, step = pulseStep;
    size_t color = 0;
};
ProgramState<Animating> animating;

void stop() {
    animating->on = false;
    animating->folder.clear();
    mainSetFrameLimiter(animating->limiterBefore);
}

void makeWindow() {
    const int labelWidth = fontCurrent().stringWidth(label);
    const int height = fontCurrent().lineHeight() + 2 * labelY;
    animating->window = nwinCreate(windowName, 0, 0, labelWidth + buttonWidth, height, colorFace,
                                   WindowFlag::topLayer);
    if (animating->window == -1) return;
    nwinSelect(animating->window);
    nwinAddButton("abort button", labelWidth, 0, buttonWidth, height, {});
    nwinSetButtonText("abort button", "Stop");
    nwinSetButtonCallback(
        "abort button",
        [](int, int event) {
            if (event == eventRelease) stop();
        },
        0);
    nwinShow();
    animating->intensity = normal;
    animating->step = pulseStep;
    animating->color = 0;
}

void pulse() {
    constexpr int colors[] = {colorMessage, colorWarning, colorTitle};
    animating->intensity += animating->step;
    if (animating->intensity >= brightest) {
        animating->color = (animating->color + 1) % std::size(colors);
        animating->intensity = brightest - 1;
        animating->step = -pulseStep;
    } else if (animating->intensity < normal) {
        animating->intensity = normal;
        animating->step = pulseStep;
    }
    const uint8_t base = winsysColorIndex(colors[animating->color]);
    const uint8_t shade =
        colorTables()
            .intensity[size_t(base) * 256 + size_t(std::min(animating->intensity >> 9, 255))];
    nwinDrawString(label, 0, 0, labelY, shade);
    nwinRefresh();
}

// A ColoRIX picture: uncompressed, 256 colours.
void writeFrame(const NamedWindow& window, const uint8_t* pixels) {
    ByteWriter file;
    file.text("RIX3");
    file.u16le(static_cast<uint16_t>(window.width));
    file.u16le(static_cast<uint16_t>(window.height));
    file.u8(0xAF);
    file.u8(0);
    file.bytes(colorGetPalette());
    file.bytes({pixels, size_t(window.width) * size_t(window.height)});
    const std::string name = animating->folder + textFormat("/s%07d.rix", animating->frame++);
    const DbFilePtr out = fileOpen(name, "wb");
    if (dbfWrite(file.data.data(), 1, file.data.size(), out) != file.data.size())
        debugPrint("Couldn't write %s\n", name.c_str());
}

}  // namespace

bool animatingIsOn() { return animating->on; }

void mainToggleAnimating() {
    if (animating->on) {
        stop();
        debugPrint("animating off.  \n");
        return;
    }
    std::string folder;
    if (winsysStringDialog(folder, longestFolder, "Input path", 0, 0) == -1) {
        debugPrint("Couldn't open get str box\n");
        return;
    }
    animating->folder = folder.empty() ? std::string(defaultFolder) : folder;
    animating->limiterBefore = mainGetFrameLimiter();
    mainSetFrameLimiter(0);
    animating->on = true;
    debugPrint("animating on.  \n");
}

void animatingDrawFrame() {
    if (!animating->on) {
        if (animating->window != -1) nwinDelete(windowName);
        animating->window = -1;
        return;
    }
    const int before = nwinGetCurrent();
    if (animating->window == -1)
        makeWindow();
    else
        nwinSelect(animating->window);
    if (animating->window != -1) pulse();
    if (nwinSelectByName("fullscreen") != -1) writeFrame(*nwinCurrentWindow(), nwinGetBuffer());
    if (before != -1) nwinSelect(before);
}
