// The player's options: the flag word, and the registry of named values.
#pragma once

#include <cstdint>
#include <string_view>

enum OptionFlag : uint32_t {
    optionSpecular = 0x1,
    optionTextureOff = 0x2,
    optionFewStars = 0x4,
    optionFullscreen = 0x80,
    optionMovieSprite = 0x100,
    optionEasy = 0x200,
    optionMedium = 0x400,
    optionHard = 0x800,
    optionSoundEnable = 0x1000,
    optionMusic = 0x2000,
    optionAnims = 0x4000,
};

void optionsFlagSet(uint32_t bits);
bool optionsFlagTest(uint32_t bits);  // all of them
uint32_t optionsFlagToggle(uint32_t bits);
void optionsSetDifficulty(uint32_t bit);
void optionsSetEfxVolume(int volume);
void optionsReadValues(std::string_view fileName);
void optionsPressDefaultButton(int unused);

double& optionsGameSpeed();  // the row "Game Speed"
int& optionsPadlock();       // the row "Padlock": steering turns the ship, not the guns
