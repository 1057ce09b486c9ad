#include "game/shell/design/designtools.h"

#include "base/state.h"
#include "engine3d/polyrender.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/shell/framerate.h"
#include "Wbx/font.h"

namespace {

constexpr int editFont = 8;
constexpr int editLevel = 3, fullLevel = 6;  // how much of a model is drawn

struct DesignTools {
    int frameLimiter = 1;
    bool screenDumping = false, shipEdit = false, objEdit = false;
    int fontBefore = 0;
};
ProgramState<DesignTools> tools;

void report(const char* name, bool on) {
    if (on)
        debugPrint("%s on.  \n", name);
    else
        debugPrint("%s off.  \n", name);
}

}  // namespace

void mainToggleFrameLimiter() {
    tools->frameLimiter = !tools->frameLimiter;
    report("frameLimiter", tools->frameLimiter);
    if (tools->frameLimiter) mainSetPaused(0);
}
int mainGetFrameLimiter() { return tools->frameLimiter; }
void mainSetFrameLimiter(int on) { tools->frameLimiter = on; }

int mainToggleFrameRateDisplay() {
    const int stepped = mainStepFrameRateDisplay();
    report("frame rate", stepped == 1);
    return stepped;
}

void mainToggleScreenDumping() {
    tools->screenDumping = !tools->screenDumping;
    report("screendumping", tools->screenDumping);
}
bool mainScreenDumpingIsOn() { return tools->screenDumping; }

void mainToggleShipEdit() {
    tools->shipEdit = !tools->shipEdit;
    report("shipEditEnable", tools->shipEdit);
    if (tools->shipEdit) {
        tools->fontBefore = fontGetCurrent();
        fontSelect(editFont);
    } else {
        fontSelect(tools->fontBefore);
    }
    polySetRenderLevel(tools->shipEdit ? editLevel : fullLevel);
}
bool mainShipEditIsOn() { return tools->shipEdit; }

void mainToggleObjEdit() {
    tools->objEdit = !tools->objEdit;
    report("objEditEnable", tools->objEdit);
}
bool mainObjEditIsOn() { return tools->objEdit; }
