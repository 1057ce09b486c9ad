// The player's options: the registry of named values.
#pragma once

#include "game/core/options.h"

#include <cstdint>
#include <string_view>

void optionsSetDifficulty(uint32_t bit);
void optionsSetEfxVolume(int volume);
void optionsReadValues(std::string_view fileName);
void optionsPressDefaultButton(int unused);
void optionsWriteValues(std::string_view fileName);

void optionsBuildScreen(std::string_view fileName);
void optionsStepScreen();
void optionsCloseScreen();
