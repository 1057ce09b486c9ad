// Scenes between two black bars: a title above, a line of dialogue below, a typed date, and fades
// of the picture between them. Meanwhile the player's controls rest.
//
// Each message tells its procedure how it ended: 0 by itself, 1 by Esc, 2 by Space. A procedure may
// end the mission, so none is called while the view is drawn.
#pragma once

#include "game/hud/colors.h"
#include "game/script/procref.h"

void hudMessagesStart();
void hudClearTimedMessages();  // the scene is over
bool hudMessagesActive();
void hudMessagesAbort(int value);
void hudSetAbortProcedure(ProcRef procedure);  // once for each abort, after the messages' own

// A line with a voice stays as long as that speaks. Any new message ends the voice.
void hudAddDialogMessage(std::string_view text, std::string_view voice, double seconds,
                         ProcRef ended);
void hudAddTitleMessage(std::string_view text, double seconds, ProcRef ended);
void hudAddStardateMessage(std::string_view text, double seconds, ProcRef ended);
void hudFadeMessageIn(double seconds, const HudColor& from);
void hudFadeMessageOut(double seconds, const HudColor& to);

// Once a frame: bars and fade with the 3D scene, then the texts, and after the frame the calls.
void hudDrawLetterbox();
bool hudRunTimedMessages();  // whether it drew something
void hudTellEndedMessages();
