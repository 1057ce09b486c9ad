// Which elements of the head-up display are shown, and what it shares with the stations: blinking,
// pulsing, its base colour, and the magnification of the view.
#pragma once

#include <cstdint>

enum class ControlKind : uint32_t;

enum class HudOption {
    pictureInPicture,
    radar,
    impulse,
    playerDamage,
    targetDamage,
    verbalOrders,
    reticle,
    border,
    gunneryRadar,
    multiDisplay,
};
bool hudShows(ControlKind element);
bool hudTestOption(HudOption option);
void hudSetOption(HudOption option, bool on);
bool hudSubMenuVisible();  // the debug menus
void hudSetSubMenuVisible(bool on);

// All by real time.
int hudBlinkValue(int value);  // the value and 0 in turn, a third of a second each
float hudPulseLevel();         // falls from 1 to 0.1, and begins anew every 0.4 seconds
float hudPulseLevelRate(float rate);
void hudColorScaled(float& red, float& green, float& blue, float level);

// Five levels; the second is the usual one.
void hudSetMagnify(int level);
int hudGetMagnify();
void hudResetMagnify();  // leaves the camera as it is
void hudMagnifyIn();
void hudMagnifyOut();
