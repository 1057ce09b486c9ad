// The mission's deadline: a time by which it has to be done, and a warning before it.
//
// A script sets both. Each handler runs at most once per setting.
#pragma once

#include "game/script/procref.h"

double clockGetMissionDeadline();
void clockSetMissionDeadline(double secondsFromNow);
void clockSetDeadlineWarning(double secondsFromNow);
void clockSetDeadlineHandler(ProcRef handler);
void clockSetDeadlineWarningHandler(ProcRef handler);
void clockCheckMissionDeadline();  // once a tick
