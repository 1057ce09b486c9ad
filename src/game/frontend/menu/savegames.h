// The screens that load and save, and their index of 48 named slots, "savegame.sav".
//
// They never touch a savegame itself: that is the script's work. It hears of a load as the slot
// plus 1, or 0 for the autosave, and of a save as the slot.
#pragma once

#include <string>
#include <vector>

// Up to the last slot that the file names. Its lines are "slot:name".
std::vector<std::string> feReadSaveIndex();

void feLoadScreenOpen();
bool feLoadScreenStep(int code);
void feSaveScreenOpen();
bool feSaveScreenStep(int code);
void feSlotScreenClose();
