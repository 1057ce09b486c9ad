// The player's options: their files, and the screens on which he sets them.
//
// Each option has a name and lives in the module that it concerns (options/registry.h). A value
// file has lines "name = value"; a screen file (options/screenfile.h) has one control a line.
#pragma once

#include "game/core/options.h"

#include <cstdint>
#include <string_view>

void optionsSetDifficulty(uint32_t bit);
void optionsSetEfxVolume(int volume);  // really that of movies

// Unknown names, and options that this machine doesn't offer, are skipped.
void optionsReadValues(std::string_view fileName);
void optionsWriteValues(std::string_view fileName);  // a failure is told to the player
void optionsTellUnwritten(std::string_view fileName);

// One screen at a time, in the current window. Without its file the one before is built again.
void optionsBuildScreen(std::string_view fileName);
void optionsStepScreen();  // once a frame
void optionsCloseScreen();
void optionsPressDefaultButton(int unused);  // starts the calibration, on a screen that has one
