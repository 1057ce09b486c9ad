#include "game/frontend/options.h"

#include "base/notyet.h"
#include "game/ai/core/difficulty.h"

void optionsSetDifficulty(uint32_t bit) {
    optionValues().flags = (optionValues().flags & ~(optionEasy | optionMedium | optionHard)) | bit;
    SetAIDifficulty(bit == optionMedium ? 1 : bit == optionHard ? 2 : 0);
}

void optionsSetEfxVolume(int) { NOT_YET(); }

void optionsPressDefaultButton(int) { NOT_YET(); }

void optionsWriteValues(std::string_view) { NOT_YET(); }
void optionsBuildScreen(std::string_view) { NOT_YET(); }
void optionsStepScreen() { NOT_YET(); }
void optionsCloseScreen() { NOT_YET(); }
