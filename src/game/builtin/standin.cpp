// Bodies that let the game run until the builtins are there.
#include "game/builtin/fades.h"
#include "game/builtin/registrar.h"
#include "game/builtin/scriptkeys.h"

void interpretInitWindowOpcodes() {}
void interpretInitGameOpcodes() {}
void windowBuiltinsTick() {}
void windowBuiltinsForgetProgram(ScriptProgram*) {}
void windowBuiltinsStopSounds() {}
void windowBuiltinsShutdown() {}
void gameBuiltinsCleanup() {}
void builtinsInstall() {}
void scoreAddChoice(std::string_view, int, int) {}

void scriptKeysSetEnabled(int) {}
int scriptKeyFilter(int code) { return code; }

void paletteFadeIn(float) {}
void paletteFadeOut(float) {}
