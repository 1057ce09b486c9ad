// What a program was doing when one of its procedures was called or interrupted it, and what it
// waits for: a called program's result, or a child.
//
// A call sets the present state aside in a frame; the end of the procedure takes it back. Frames
// may end in any order, since a procedure may sleep while the next one runs over it. For the
// modules of this room.
#pragma once

#include "game/script/program.h"

constexpr Flags<ProgramFlag> waitFlags{ProgramFlag::waitingForCall, ProgramFlag::waitingForChild};

// Sets the program's present state aside for a procedure that returns to the marker. What the
// frame consists of stands on both stacks, three values on the data stack.
ScriptFrame& interpretBuildFrame(ScriptProgram* program, int32_t marker);
// The same for a procedure that another program imports; the caller waits until it returns.
ScriptFrame& interpretBuildRemoteFrame(ScriptProgram* caller, ScriptProgram* program,
                                       int32_t marker);
// Takes the three values back and restores that state; gives the frame for interpretSettleFrame,
// which hands over what came in for it.
ScriptFrame interpretPopFrame(ScriptProgram* program);
void interpretSettleFrame(ScriptProgram* program, const ScriptFrame& frame);
// Drops all frames from this one up, with what lies above them on the stacks; gives this one.
ScriptFrame interpretUnwind(ScriptProgram* program, size_t frame);
// The same for a program that has ended in one of them. Interrupts may still run on it, on the
// stacks that its globals need.
void interpretUnwindEnded(ScriptProgram* program, size_t frame);
// False when a call with so many arguments would overflow one of the stacks.
bool interpretHasRoom(const ScriptProgram* program, size_t arguments);

// An error in the code of a condition: it is asked each frame and has to answer at once.
void interpretCheckMayWait(const ScriptProgram* program);
// Waits for a call or a child. A wait belongs to the code that began it, and may end while an
// interrupt runs over it.
uint32_t interpretBeginWait(ScriptProgram* program, ProgramFlag flag);
void interpretEndWait(ScriptProgram* program, uint32_t wait);
// The caller of an imported procedure goes on, with a result if it wants one.
void interpretEndRemoteCall(ScriptProgram* callee, ScriptFrame& frame, ScriptValue result);
// All whom this program owes a result get the int 0.
void interpretReleaseCallers(ScriptProgram* program);
