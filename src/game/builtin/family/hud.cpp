// The head-up display, the status bar and effects of the screen.
#include "base/state.h"
#include "game/builtin/table.h"
#include "game/core/options.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/letterbox.h"
#include "game/hud/multidisplay.h"
#include "game/screen/fades.h"
#include "game/screen/namedwindows.h"
#include "game/screen/widget.h"
#include "game/script/schedule.h"
#include "game/station/science/details.h"
#include "game/station/space/helm.h"
#include "game/world/spaceview.h"

#include <cmath>

namespace {

// --- The status bar -----------------------------------------------------------------------------

// The keys are off while it is up, so it goes with the program that has set it.
struct StatusBar {
    const ScriptProgram* owner = nullptr;
};
ProgramState<StatusBar> bar;

void deleteBarOf(ScriptProgram* program) {
    if (program != bar->owner) return;
    bar->owner = nullptr;
    widgetStatusBarDelete();
}

void setStatusBar(const Arguments& arguments) {
    const int x = arguments.place(4), y = arguments.place(5);
    const std::string empty = arguments.text(3), full = arguments.text(2);
    arguments.text(1);
    const NamedWindow* const window = nwinCurrentWindow();
    const bool up = window && widgetStatusBarSet(nwinGetWbxId(), full, empty, x, y);
    bar->owner = up ? arguments.program() : nullptr;
    interpretRemoveKillCallback(deleteBarOf);
    interpretAddKillCallback(deleteBarOf);
}

void updateStatusBar(const Arguments& arguments) {
    const float from = arguments.fraction(2), to = arguments.fraction(3);
    arguments.text(1);
    widgetStatusBarUpdate(from, to);
}

void deleteStatusBar(const Arguments& arguments) {
    arguments.text(1);
    bar->owner = nullptr;
    widgetStatusBarDelete();
}

// --- Colours ------------------------------------------------------------------------------------

template <void (*fade)(float, float, float, float)>
void fadeScreen(const Arguments& arguments) {
    const std::string complaint = std::string("invalid arg 4 given to ") + arguments.builtin();
    const auto milliseconds = static_cast<float>(arguments.integer(4, complaint.c_str()));
    const float red = arguments.fraction(1), green = arguments.fraction(2),
                blue = arguments.fraction(3);
    const OutsideScripts outside;
    fade(red, green, blue, milliseconds);
}

void setSpaceColor(const Arguments& arguments) {
    int rgb15 = 0;
    for (const int part : {1, 2, 3})
        rgb15 = rgb15 << 5 | int(std::fmin(std::fmax(arguments.fraction(part) * 31, 0), 31));
    spaceSetBackdropMode(rgb15 == 0 ? 0 : colorRgb15ToIndex(rgb15));
}

// --- The head-up display and the stations -------------------------------------------------------

template <void (*start)(double, const HudColor&)>
void fadeScene(const Arguments& arguments) {
    start(arguments.fraction(1),
          {arguments.fraction(2), arguments.fraction(3), arguments.fraction(4)});
}

void setAbortProcedure(const Arguments& arguments) {
    hudSetAbortProcedure(arguments.procedure(1, "Invalid arg to setlbxabortcallback"));
}

template <bool (*write)(int, std::string_view, int, HudAlign, double)>
void writeDisplay(const Arguments& arguments) {
    const float seconds = arguments.fraction(5);
    const int type = arguments.numberedInt(4), row = arguments.numberedInt(3);
    const std::string text = arguments.numberedText(2);
    const int line = arguments.numberedInt(1);
    write(line, keyfuncNameKeys(text), row,
          type == 2   ? HudAlign::centre
          : type == 3 ? HudAlign::right
                      : HudAlign::left,
          seconds);
}

void clearDisplay(const Arguments&) { hudClearScriptTexts(); }

void setDust(const Arguments& arguments) {
    spaceSetDustState(static_cast<DustState>(arguments.numberedInt(1)));
}

void setHelmMap(const Arguments& arguments) { helmSetScreenMap(arguments.numberedText(1)); }

void setScanLine(const Arguments& arguments) {
    const std::string text = arguments.numberedText(2);
    scienceSetScanLine(arguments.numberedInt(1), text);
}

void getDifficulty(const Arguments& arguments) {
    for (int level = 1; const uint32_t bit : {optionEasy, optionMedium, optionHard}) {
        if (optionsFlagTest(bit)) return arguments.give(level);
        ++level;
    }
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8113, "setstatusbar", 5, none, setStatusBar,
     "(name, full picture, empty picture, x, y) a bar that fills while things load; the keys rest "
     "meanwhile"},
    {0x8114, "updatestatusbar", 3, none, updateStatusBar,
     "(name, from, to) the share of the bar that the next load fills"},
    {0x8115, "deletestatusbar", 1, none, deleteStatusBar, "(name) takes the bar away"},
    {0x8127, "fadefromcolor", 4, none, fadeScreen<paletteFadeFromColor>,
     "(red, green, blue, milliseconds) fades the screen in from a colour; 1 is half the full "
     "brightness"},
    {0x8128, "fadetocolor", 4, none, fadeScreen<paletteFadeToColor>,
     "(red, green, blue, milliseconds) fades the screen out to a colour; neither fades a view of "
     "space"},
    {0x8168, "spacesetcolor", 3, none, setSpaceColor,
     "(red, green, blue) fogs the view, and no shield works; black is open space"},
    {0x8188, "getdifficulty", 0, result, getDifficulty, "() 1 easy, 2 medium, 3 hard"},
    {0x821A, "fadeLBXIn", 4, none, fadeScene<hudFadeMessageIn>,
     "(seconds, red, green, blue) fades a scene in from a colour"},
    {0x821B, "fadeLBXOut", 4, none, fadeScene<hudFadeMessageOut>,
     "(seconds, red, green, blue) fades a scene out to a colour"},
    {0x8235, "setlbxabortcallback", 1, none, setAbortProcedure,
     "(procedure) is called when the player breaks a scene off"},
    {0x8248, "setHelmScreenMap", 1, none, setHelmMap, "(name) the sector's picture at the helm"},
    {0x8256, "setMFDLine", 5, none, writeDisplay<hudSetScriptTextA>,
     "(line, text, colour, alignment, seconds) a label in the multi-display; 1 left, 2 centred, 3 "
     "right. {FirePrimary} in the text becomes the name of that function's key. It waits for an "
     "officer's report"},
    {0x8257, "setMFDLineSecondary", 5, none, writeDisplay<hudSetScriptTextB>,
     "(line, text, colour, alignment, seconds) a second text in that line"},
    {0x8258, "clearMFDLines", 0, none, clearDisplay, "() empties the multi-display"},
    {0x825D, "setScienceScanLine", 2, none, setScanLine,
     "(line, text) one of 20 lines below the science station's readout, until its contact changes "
     "or the station is left"},
    {0x825E, "scriptSetDustState", 1, none, setDust,
     "(state) space dust: 0 by the speed, 1 none, 2 points, 3 streaks"},
};

}  // namespace

std::span<const BuiltinRow> hudBuiltins() { return rows; }
