// The game's clocks: game time and mission time in scaled seconds, real time, the stardate, the
// mission's deadline, and the step of the present frame.
//
// Both scaled clocks advance whenever one of them is read, each at its own rate. The tick sets the
// scale and measures the frame's step; a pause stops the clocks' users and sets the clocks back
// when it ends.
#pragma once

#include "game/script/procref.h"

#include <cstdint>

double clockGetGameTime();  // seconds
int clockGetGameTimeMs();
// Game milliseconds that don't wrap, for what is kept for long.
int64_t clockGetGameTimeLong();
void clockSetGameTime(double seconds);
void clockAdvance(double seconds);  // both scaled clocks
void clockSetTimeScale(double scale);

double clockGetMissionTime();
void clockSetMissionTime(double seconds);
void clockAdvanceMissionTime(double seconds);
void clockSetMissionTimeScale(double factor);  // until the next clockSetTimeScale

// Seconds since the program's start, and 1000; neither scaled nor paused.
double clockGetRealTime();

// One stardate unit is 50 ms, of the network's time in a network game.
int clockGetStarDate();
void clockSetStarDate(int date);
// Tells the network's time in ms, or -1 outside network games. Installed by the network.
void clockSetNetworkTimeHook(int64_t (*networkTimeMs)());

// The time by which a mission has to be done, and a warning before it. Each handler runs at most
// once per setting.
double clockGetMissionDeadline();
void clockSetMissionDeadline(double secondsFromNow);
void clockSetDeadlineWarning(double secondsFromNow);
void clockSetDeadlineHandler(ProcRef handler);
void clockSetDeadlineWarningHandler(ProcRef handler);
void clockCheckMissionDeadline();  // once a tick

int clockToggleFlag();  // the star backdrop's drawer, on or off; gives the new value
bool clockFlag();

// The frame. The step is 0 in a tick that follows within the same game millisecond.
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
