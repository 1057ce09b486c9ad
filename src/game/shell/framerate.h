// How many frames the game draws: counted for the report at its end, and shown while a designer
// wants it.
#pragma once

// Frames drawn by the main view and the real seconds they took.
void frameRateCount(double seconds);
double mainAverageFrameRate();  // 0 when there were none

// Counts a frame, and makes the frame-rate text anew once a second while it is on.
void mainCountDrawnFrame();
void mainRestartFrameRateText();
int mainStepFrameRateDisplay();  // off, on, off...; gives the mode before it wraps
