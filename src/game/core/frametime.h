// The step of the present frame: the game time since the last frame that moved something.
//
// It is 0 in a tick that follows within the same game millisecond.
#pragma once

#include <cstdint>

int mainGetFrameTimeMs();
double mainGetFrameTime();       // seconds
double mainGetFrameStartTime();  // game seconds
void mainResetFrameTime();       // after a long load: the next step is 10 ms

// For the tick itself.
uint32_t mainBeginFrame();  // measures the step and returns it
void mainEndFrame();        // the next step counts from this frame's start
void mainForgetFrame();     // as at program start: the next step is 10 ms

// A tick inside another one gives the outer its frame back when it is done. The time that it has
// used up stays used up.
struct FrameTime {
    int64_t start = 0;  // game milliseconds
    double startSeconds = 0;
    uint32_t step = 0;
    float stepSeconds = 0;
};
FrameTime mainGetFrame();
void mainRestoreFrame(const FrameTime& outer);
