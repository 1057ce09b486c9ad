// Sound and music as one: brought up at start, and again when the player switches sound back on.
#pragma once

// 0 only lets sound files be found; otherwise the whole sound library starts.
void soundSetup(int full);

int musicOpenList();  // the list's result, 0 while the player wants no music
void musicCloseList();
void musicRestart();  // sound, music and movie sound, after soundShutdownAll
void soundShutdownAll();
