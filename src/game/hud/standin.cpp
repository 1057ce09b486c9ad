// Bodies that let the game run until the head-up display, the keys and the joysticks are there.
#include "game/hud/hud.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/keys.h"

void hudLayoutLoad(std::string_view) {}
void hudLayoutClear() {}
bool hudElementVisible(int) { return false; }
int hudGetElementPolygonCount(int) { return 0; }
std::span<const HudPoint> hudGetPolygon(int, int) { return {}; }
std::span<const HudPoint> hudGetPolygonVertex(int, int, int& textureId) {
    textureId = 0;
    return {};
}
bool hudGetPolygonTexture(int, int) { return false; }
HudColor hudGetBkgColor() { return {}; }
HudColor hudGetTextureSettings() { return {}; }
bool hudMessagesActive() { return false; }
int hudRunTimedMessages() { return 0; }
std::span<const HudPoint> hudGetMessageBuffer(int) { return {}; }
std::span<const HudPoint> hudGetMessageLayout(HudColor&) { return {}; }
void hudLoadImages() {}
void hudFreeReticles() {}
void hudClearVoiceQueue(int, int) {}
void hudDrawJammingDots() {}
void hudResetMagnify() {}

void keyRegisterFunctions() {}
void keyStackReset() {}
void keyLoadBindings() {}
void keyFreeAll() {}
void keyProcessFrame(int) {}
void keyDrawSubMenu() {}
void keyfuncLoadAll() {}
void keyfuncLoadAssignments(std::string_view) {}

void joystickInit() {}
bool joystickIsPresent(int) { return false; }
bool joystickHasRudder(int) { return false; }
bool joystickIsCalibrated(int) { return false; }
void joystickSetCalibration(int, const JoystickAxes&, const JoystickAxes&, const JoystickAxes&,
                            const JoystickAxes&) {}
void joystickReadCalibrated(int, int& x, int& y, int& rudder, int& buttons) {
    x = y = rudder = buttons = 0;
}
int joystickGetRawPosition(int, int& buttons) { return buttons = 0; }
void joystickStub() {}
void joystickPollStub() {}
void joystickShutdownStub(int) {}

void keyScriptMenuStart(std::string_view) {}
bool keyAddScriptMenuItem(const ScriptMenuItem&) { return false; }
