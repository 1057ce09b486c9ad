// The head-up display, the status bar and effects of the screen.
#include "game/builtin/table.h"
#include "game/hud/letterbox.h"
#include "game/hud/multidisplay.h"
#include "game/world/spaceview.h"

namespace {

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
    hudSetMultiDisplayMode(DisplayPage::script);
    write(line, text, row,
          type == 2   ? HudAlign::centre
          : type == 3 ? HudAlign::right
                      : HudAlign::left,
          seconds);
}

void clearDisplay(const Arguments&) { hudClearTimedTexts(); }

void setDust(const Arguments& arguments) {
    spaceSetDustState(static_cast<DustState>(arguments.numberedInt(1)));
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8113, "setstatusbar", 5, none},
    {0x8114, "updatestatusbar", 3, none},
    {0x8115, "deletestatusbar", 1, none},
    {0x8127, "fadefromcolor", 4, none},
    {0x8128, "fadetocolor", 4, none},
    {0x8168, "spacesetcolor", 3, none},
    {0x8188, "getdifficulty", 0, result},
    {0x821A, "fadeLBXIn", 4, none, fadeScene<hudFadeMessageIn>,
     "(seconds, red, green, blue) fades a scene in from a colour"},
    {0x821B, "fadeLBXOut", 4, none, fadeScene<hudFadeMessageOut>,
     "(seconds, red, green, blue) fades a scene out to a colour"},
    {0x8235, "setlbxabortcallback", 1, none, setAbortProcedure,
     "(procedure) is called when the player breaks a scene off"},
    {0x8248, "setHelmScreenMap", 1, none},
    {0x8256, "setMFDLine", 5, none, writeDisplay<hudSetTimedTextA>,
     "(line, text, colour, alignment, seconds) a label in the multi-display; 1 left, 2 centred, 3 "
     "right"},
    {0x8257, "setMFDLineSecondary", 5, none, writeDisplay<hudSetTimedTextB>,
     "(line, text, colour, alignment, seconds) a second text in that line"},
    {0x8258, "clearMFDLines", 0, none, clearDisplay, "() empties the multi-display"},
    {0x825D, "setScienceScanLine", 2, none},
    {0x825E, "scriptSetDustState", 1, none, setDust,
     "(state) space dust: 0 by the speed, 1 none, 2 points, 3 streaks"},
};

}  // namespace

std::span<const BuiltinRow> hudBuiltins() { return rows; }
