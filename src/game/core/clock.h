// The game's clocks: game time and mission time in scaled seconds, real time, and the stardate.
//
// Both scaled clocks advance whenever one of them is read, each at its own rate. The tick sets the
// scale; a pause stops the clocks' users and sets the clocks back when it ends.
#pragma once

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
double clockGetExactStarDate();  // with its fraction, for what moves by it
void clockSetStarDate(int date);

int clockToggleFlag();  // the star backdrop's drawer, on or off; gives the new value
