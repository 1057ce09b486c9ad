#include "game/frontend/demo.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/gamestate.h"
#include "game/frontend/picturescreen.h"
#include "game/picture/images.h"
#include "game/screen/screeninput.h"
#include "platform/window.h"
#include "Wbx/input.h"

namespace {

constexpr double secondsPerPicture = 20;

struct Demo {
    bool running = false;
};
ProgramState<Demo> demo;

bool showPicture(PictureScreen& screen, int number) {
    const Image picture = imageLoad(textFormat("dframes\\frame%02d.gfx", number));
    if (!picture) return false;
    screen.setPicture(picture, imageGetPalette());
    screen.showAtOnce();
    return true;
}

void showPictures(PictureScreen& screen) {
    double next = clockGetRealTime();
    for (int number = 1; !mainQuitRequested(); frameWait()) {
        const int code = nwinPollInput();
        if (code == keyEscape) return;
        if (code != ' ' && clockGetRealTime() < next) continue;
        if (!showPicture(screen, number++)) return;
        next = clockGetRealTime() + secondsPerPicture;
    }
}

}  // namespace

bool demoIsRunning() { return demo->running; }

void demoShowFrames() {
    PictureScreen screen("demo window");
    demo->running = true;
    showPictures(screen);
    demo->running = false;
}
