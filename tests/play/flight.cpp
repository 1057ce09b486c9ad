// A ship in a real window, until the player has hit the one ahead and has turned to starboard:
//     play_flight            with the keys
//     play_flight gamepad    a gamepad that SDL makes up does it, calibrated by "options.cfg"
#include "platform/process.h"
#include "tools/stage/stage.h"

#include <cstdio>
#include <SDL.h>

namespace {

constexpr const char* script = R"(
    include "shared/gunnery.script"
    openRange()
    takeOver("Varkesh Cruiser")
    ahead = target("Dask Cruiser", 0, 0, 2500)
    shipsettarget(gun, ahead)
    while hitsOn(ahead) == 0 or getShipAxis(gun, 2, 0) < 0.2 { wait 100 }
    note("flown")
    finish())";

// Half way to the right, with the first button down.
bool plugGamepad() {
    if (!Process::real().loadLibrary(Library::input)) return false;
    SDL_Joystick* const pad =
        SDL_JoystickOpen(SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 4, 8, 1));
    return pad && SDL_JoystickSetVirtualAxis(pad, 0, 16000) == 0 &&
           SDL_JoystickSetVirtualButton(pad, 0, 1) == 0;
}

}  // namespace

int main(int argc, char**) {
    const bool gamepad = argc > 1;
    if (gamepad && !plugGamepad()) return std::puts(SDL_GetError()), 1;
    Stage stage(Stage::Source{
        script, gamepad ? "option joystick = 0 0 0 0 65535 65535 65535 32768 32768 32768" : ""});
    const SceneVerdict verdict = stage.play();
    std::puts(verdict.failure.c_str());
    return verdict.failure.empty() && !verdict.notes.empty() ? 0 : 1;
}
