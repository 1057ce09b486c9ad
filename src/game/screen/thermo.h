// Gauges: a bar that follows a value, or a small animation, in a window.
//
// A placed gauge draws itself in every frame, through a value register (widget.h).
#pragma once

#include "Wbx/handle.h"

#include <string_view>

struct Generator;
struct Thermometer;

void thermoDelete(Thermometer* gauge);
using ThermometerPtr = Handle<Thermometer, thermoDelete>;

enum ThermoFlag : int {
    thermoPlain = 0x1000,      // two colors, and no texture
    thermoRightEnd = 0x4000,   // the texture's right end moves with the fill
    thermoNoRefresh = 0x8000,  // it draws into its window only
};

// Palette indices, -1 for none. The third is never drawn.
[[nodiscard]] ThermometerPtr thermoNew(int background, int bar, int third);
// False when no register is free.
bool thermoPlace(int window, Thermometer* gauge, int x, int y, int width, int height);
// Placed, without colors, and with this animation unless the name is empty.
[[nodiscard]] ThermometerPtr thermoNewRegistered(int window, std::string_view file, int x, int y,
                                                 int width, int height);
void thermoSetFlags(Thermometer* gauge, int flags);  // in addition; after placing it

// What it shows, which has to outlive it. False when either is missing.
bool thermoAttachInt(const Generator* generator, Thermometer* gauge);
bool thermoAttachFloat(const float* fraction, Thermometer* gauge);
bool thermoAttachFlic(std::string_view file, Thermometer* gauge);
// Fills the bar with a picture, and lets it glide to its value. At most 15 gauges have one. The
// mode is a word of ThermoFlag; 0 means thermoRightEnd.
bool attachBufferToThermometer(std::string_view file, Thermometer* gauge, int mode);

// False for a gauge without an animation. The flags are those of picture/flic.h, and this one:
constexpr int flicToLibrary = 4;            // frames go to the library station's picture
bool thermoFlicRewind(Thermometer* gauge);  // and preloads the file
bool thermoFlicSetFrame(Thermometer* gauge, int longest);  // the same, for up to so many bytes
bool thermoFlicSetFlags(Thermometer* gauge, int flags);
bool thermoFlicClearFlags(Thermometer* gauge, int flags);
bool thermoFlicSetEndCallback(Thermometer* gauge, void (*callback)(int frames, int flags));

void thermoSuspendDraw(bool suspended);  // no gauge reaches the screen, and no animation moves
