#include "game/shell/framerate.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/screen/namedwindows.h"
#include "game/screen/windowtext.h"
#include "game/shell/mainview.h"

#include <string>

namespace {

constexpr int interval = 1000;  // game milliseconds

struct FrameRate {
    double seconds = 0;
    int frames = 0;

    int mode = 0;  // 1: it is shown
    int framesThisSecond = 0, since = 0;
    std::string text;
};
ProgramState<FrameRate> rate;

// A window for it, where a script has made one, else over the view.
void showFrameRate() {
    const int before = nwinGetCurrent();
    if (nwinSelectByName("frame count window") != -1) {
        nwinFill(0, 0, 0);
        nwinDrawString(rate->text, nwinGetWidth(), 0, 0, colorMessage);
        nwinRefresh();
        nwinSelect(before);
    } else if (mainHasView()) {
        constexpr uint32_t white = 0x1F1F1F;
        debugTextAdd(4, 4, white, 1, "%s", rate->text.c_str());
    }
}

}  // namespace

void frameRateCount(double seconds) {
    ++rate->frames;
    rate->seconds += seconds;
}

double mainAverageFrameRate() { return rate->frames ? rate->frames / rate->seconds : 0; }

void mainCountDrawnFrame() {
    ++rate->framesThisSecond;
    mainCountFrame();
    if (!rate->mode) return;
    const int now = clockGetGameTimeMs();
    const int elapsed = now - rate->since;
    if (elapsed > interval) {
        rate->text = textFormat("%.02f %d", rate->framesThisSecond * 1000.0 / elapsed,
                                rate->framesThisSecond);
        mainRestartFrameRateText();
    }
    if (!rate->text.empty()) showFrameRate();
}

void mainRestartFrameRateText() {
    rate->framesThisSecond = 0;
    rate->since = clockGetGameTimeMs();
}

int mainStepFrameRateDisplay() {
    const int stepped = rate->mode + 1;
    rate->mode = stepped > 1 ? 0 : stepped;
    return stepped;
}
