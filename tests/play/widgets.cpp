// A field to edit, a list to scroll and search, and a slider that fills two gauges. What the player
// does is printed, a line each.
//
//     VARKESH_DATA=build/data play_widgets
#include "engine3d/renderer.h"
#include "game/frontend/pointer.h"
#include "game/picture/aaf.h"
#include "game/screen/listdevice.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/sheet.h"
#include "game/screen/textentry.h"
#include "game/screen/thermo.h"
#include "game/screen/widget.h"
#include "game/screen/windowtext.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/entry.h"
#include "Wbx/input.h"
#include "Wbx/video.h"

#include <cstdio>

namespace {

constexpr int font = 102;

void say(const char* what, const std::string& text) { std::printf("%s %s\n", what, text.c_str()); }

int amber() { return nwinColorIndex(1, 0.7f, 0.3f); }
int black() { return nwinColorIndex(0, 0, 0); }

ScrollDevicePtr makeBar(const ImageRec& sheet) {
    const auto cut = [&](int x, int y) { return imageRecPixel(sheet, x, y, 14, 16); };
    ScrollDevicePtr bar = scrollDevNew();
    scrollDevSetFlags(bar, scrollVertical);
    scrollDevSetRect(bar, 244, 156, 14, 58);
    scrollDevSetUpArrow(bar, cut(0, 116), cut(0, 134), 244, 140, 14, 16, sheet.width);
    scrollDevSetDownArrow(bar, cut(16, 116), cut(16, 134), 244, 214, 14, 16, sheet.width);
    scrollDevSetThumb(bar, cut(0, 152), 14, 9, sheet.width);
    scrollDevDrawArrows(bar, false, false);
    return bar;
}

void linkList(ListDevice* list, ScrollDevice* bar, const std::vector<std::string>& items) {
    listDevSetRect(list, 40, 140, 200, 90);
    listDevSetItems(list, items, font, 0, nwinColorIndex(0.5f, 0.6f, 0.7f), amber());
    listDevSetCallbacks(list, [&](int item) { say("selected", items[size_t(item)]); }, {}, {});
    listDevSetActivateCb(list, [&](int item) { say("chosen", items[size_t(item)]); });
    listDevSetScrollCb(list, [=](int top) { scrollDevSetPos(bar, top); });
    scrollDevSetCallbacks(bar, [=](int top) { listDevSetTop(list, top); }, {}, {});
    scrollDevSetRange(bar, int(items.size()) - listDevMaxTop(list), listDevMaxTop(list));
    scrollDevSetPos(bar, 0);
}

ScrollDevicePtr makeSlider(const ImageRec& sheet, float& level) {
    ScrollDevicePtr slider = scrollDevNew();
    scrollDevSetRect(slider, 340, 70, 212, 22);
    scrollDevSetThumb(slider, imageRecPixel(sheet, 0, 92, 12, 22), 12, 22, sheet.width);
    scrollDevSetRange(slider, 10, 2);
    scrollDevSetCallbacks(slider, [&](int position) { level = float(position) / 10; }, {}, {});
    scrollDevSetArrowCallbacks(slider, {}, [&] { say("level", std::to_string(level)); });
    scrollDevSetPos(slider, 0);
    return slider;
}

ThermometerPtr makeGauge(int y, const float& level) {
    nwinFillRect(340, y, 212, 16, 0, 0, 0);
    ThermometerPtr gauge = thermoNew(black(), amber(), 0);
    thermoPlace(nwinGetWbxId(), gauge, 340, y, 212, 16);
    thermoAttachFloat(&level, gauge);
    return gauge;
}

void play() {
    nwinSelect(nwinCreate("widgets", 0, 0, 640, 480, nwinColorIndex(0.1f, 0.14f, 0.18f), {}));
    nwinSetFont(font);
    nwinPrint("Name of the ship", 40, 50, 200, 20, justifyLeft);
    nwinPrint("Harbours", 40, 120, 200, 20, justifyLeft);
    nwinPrint("Power", 340, 50, 200, 20, justifyLeft);

    std::string name = "Dromery";
    const int box = nwinAddTextBox(40, 70, 200, {font, justifyLeft, amber(), black()});
    widgetTextEntrySetCallback(widgetTextEntryAdd(box, &name, 40),
                               [](const std::string& text) { say("name", text); });

    const ImageRec sheet = imageRecLoad("mainb.gfx");
    const std::vector<std::string> harbours{"Aldmere", "Brack",  "Cinder",  "Drumhal",
                                            "Eske",    "Fallow", "Gannet",  "Issuvane",
                                            "Kelmarr", "Oath",   "Orrowen", "Wick"};
    const ScrollDevicePtr bar = makeBar(sheet);
    const ListDevicePtr list = listDevNew();
    linkList(list, bar, harbours);

    float level = 0;
    const ScrollDevicePtr slider = makeSlider(sheet, level);
    const ThermometerPtr plain = makeGauge(140, level), textured = makeGauge(170, level);
    attachBufferToThermometer("btn_lit.gfx", textured, 0);

    nwinRefresh();
    mouseSetPointer("default.mdf");
    mouseShow();
    std::printf("ready\n");
    for (int key; (key = winsysPollInput()) != keyEscape && !inputQuitRequested(); frameWait()) {
        nwinUpdateMouse();
        widgetRegisterTick();
        scrollDevMouse(bar);
        scrollDevMouse(slider);
        listDevMouse(list);
        scrollDevKey(bar, key, devicePageKeys | deviceHomeEnd);
        listDevKey(list, key, deviceArrowKeys | deviceSearch);
    }
    nwinDelete("widgets");
}

void widgetsMain(int, const char* const*) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    d3d_InstallVideoRenderer();
    if (!dbOpen("data.dat", "", "")) std::printf("no data.dat\n");
    colorSetNameHook(mainResolvePathText);
    imageSetNameHook([](std::string_view name) { return mainResolvePath(name); });
    mouseSetPathHook(mainResolvePathText);
    winsysSetTitle("Widgets");
    if (winsysStart(videoSetMode640x480x16, {}) != winsysOk || aafLoadFonts() == -1) return;
    fontAddManager(aafManager());
    nwinSetScreenSize(640, 480);
    nwinResetTextColor();
    play();
    std::printf("end\n");
    mouseShutdown();
    winsysExit();
}

}  // namespace

int main() { return WinMain("", widgetsMain) == 1 ? 0 : 1; }
