// The selected mission and its sounds: they are copied from the disc to the folder "voice" before
// the mission starts, and the copies go when another mission is copied, or at the end.
#pragma once

#include <string_view>

bool missionSetCurrent(int mission);  // false when its movies can't be reached
int missionGetCurrent();              // or -1
void missionClearCurrent();

void missionCopyDataFiles();
void missionDeleteDataFiles();

// Copies a pattern's files to "voice", those that aren't there yet; gives how many it lists.
int copyFile(std::string_view pattern);
