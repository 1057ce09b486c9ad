// The simulator: the missions of "missions.mfl" ("file:title") that a script has made available.
#pragma once

#include <string_view>

// Until the first call none is; that call makes all others available, unless the screen came first.
void feSetMissionAvailable(std::string_view fileName, bool available);
void feForgetMissions();

void feSimulatorOpen();
bool feSimulatorStep(int code);
void feSimulatorClose();
