#include "game/frontend/options.h"

#include "game/ai/core/difficulty.h"
#include "game/frontend/movie.h"

void optionsSetDifficulty(uint32_t bit) {
    optionValues().flags = (optionValues().flags & ~(optionEasy | optionMedium | optionHard)) | bit;
    SetAIDifficulty(bit == optionMedium ? 1 : bit == optionHard ? 2 : 0);
}

void optionsSetEfxVolume(int volume) { movieSetVolume(volume); }
