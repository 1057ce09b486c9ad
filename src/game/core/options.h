// The player's options as the simulation reads them. The options screens and the keys set them.
#pragma once

#include <cstdint>

enum OptionFlag : uint32_t {
    optionSpecular = 0x1,
    optionTextureOff = 0x2,
    optionFewStars = 0x4,
    optionUnused = 0x40,  // set from the start, and read by nothing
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

struct OptionValues {
    uint32_t flags = optionSpecular | optionUnused | optionMovieSprite | optionEasy |
                     optionSoundEnable | optionMusic | optionAnims;
    double gameSpeed = 1;
    int padlock = 1;  // in the gunnery chair the guns follow the target; 0: they are aimed by hand
    bool targetAutoSelect = true;
    bool backdrops = true;  // those of a star system that have no distance
    bool explosionLighting = true;
    float debrisQuantityScale = 1;
    float explosionCountScale = 1;      // the share of each class's graphics that is used
    uint32_t shownGauges = 0xFFBFFFFF;  // Flags<ControlKind>: at first all but the border
};
OptionValues& optionValues();

inline double& optionsGameSpeed() { return optionValues().gameSpeed; }
inline int& optionsPadlock() { return optionValues().padlock; }
inline bool hudGetTargetAutoSelect() { return optionValues().targetAutoSelect; }
inline uint32_t shipGetOptionFlags() { return optionValues().shownGauges; }             // old name
inline void shipSetOptionFlags(uint32_t shown) { optionValues().shownGauges = shown; }  // old name
