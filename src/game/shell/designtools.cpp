#include "game/shell/designtools.h"

#include "base/state.h"
#include "engine3d/polyrender.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/shell/tick.h"
#include "Wbx/font.h"

namespace {

constexpr int editFont = 8;
constexpr int editLevel = 3, fullLevel = 6;  // how much of a model is drawn

struct Switches {
    int frameLimiter = 1;
    bool screenDumping = false, shipEdit = false, objEdit = false;
    int fontBefore = 0;
};
ProgramState<Switches> switches;

void report(const char* name, bool on) {
    if (on)
        debugPrint("%s on.  \n", name);
    else
        debugPrint("%s off.  \n", name);
}

}  // namespace

void mainToggleFrameLimiter() {
    switches->frameLimiter = !switches->frameLimiter;
    report("frameLimiter", switches->frameLimiter);
    if (switches->frameLimiter) mainSetPaused(0);
}
int mainGetFrameLimiter() { return switches->frameLimiter; }
void mainSetFrameLimiter(int on) { switches->frameLimiter = on; }

int mainToggleFrameRateDisplay() {
    const int stepped = mainStepFrameRateDisplay();
    report("frame rate", stepped == 1);
    return stepped;
}

void mainToggleScreenDumping() {
    switches->screenDumping = !switches->screenDumping;
    report("screendumping", switches->screenDumping);
}
bool mainScreenDumpingIsOn() { return switches->screenDumping; }

void mainToggleShipEdit() {
    switches->shipEdit = !switches->shipEdit;
    report("shipEditEnable", switches->shipEdit);
    if (switches->shipEdit) {
        switches->fontBefore = fontGetCurrent();
        fontSelect(editFont);
    } else {
        fontSelect(switches->fontBefore);
    }
    polySetRenderLevel(switches->shipEdit ? editLevel : fullLevel);
}
bool mainShipEditIsOn() { return switches->shipEdit; }

void mainToggleObjEdit() {
    switches->objEdit = !switches->objEdit;
    report("objEditEnable", switches->objEdit);
}
bool mainObjEditIsOn() { return switches->objEdit; }
