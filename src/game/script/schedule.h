// The running scripts and their time: a slice of each a frame, timed and conditional procedures,
// the script clock, and the end of a program.
#pragma once

#include "game/script/program.h"

#include <functional>
#include <string>
#include <string_view>

ScriptProgram* interpretRunScript(std::string_view fileName);  // null when it can't be loaded
// Lists a loaded program and runs its first instructions.
void interpretListProgram(ScriptProgram* program);
void interpretUnlistProgram(ScriptProgram* program);
void interpretRunAll();  // a slice of every program
void interpretFreeAll();
void interpretCleanup();
void interpretSetEnabled(int enabled);  // off: nothing runs, and the clock stands
bool interpretIsEnabled();

uint32_t interpretClock();   // milliseconds
void interpretPauseClock();  // counts
void interpretResumeClock();
// The time from which a delay that is asked for now counts: while the clock stands, the moment at
// which it stopped.
uint32_t interpretClockForDelays();
void interpretSetClock(std::function<uint32_t()> ticks, uint32_t ticksPerSecond);
void interpretSetSlice(int instructions);

void interpretSetPathHook(std::function<std::string(std::string_view name)> hook);
std::string interpretMapPath(std::string_view name);

using KillCallback = void (*)(ScriptProgram* program);
void interpretAddKillCallback(KillCallback callback);
void interpretRemoveKillCallback(KillCallback callback);
// What must forget the program does so. It never runs again; the next pass frees it.
void interpretProgramKilled(ScriptProgram* program);
// Clears the waits of the parent and the links to it.
void interpretReleaseParent(ScriptProgram* program);
void interpretKillDescendants(ScriptProgram* program);
