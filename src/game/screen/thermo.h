// Gauges: a bar that follows a value, or a small animation, in a window.
#pragma once

#include "Wbx/handle.h"

#include <string_view>

struct Thermometer;

int thermoDelete(Thermometer* gauge);
using ThermometerPtr = Handle<Thermometer, thermoDelete>;

ThermometerPtr thermoNew(int background, int bar, int third);
int thermoPlace(int window, Thermometer* gauge, int x, int y, int width, int height);
int thermoAttachFlic(std::string_view file, Thermometer* gauge);
int thermoFlicSetFrame(Thermometer* gauge, int longest);  // preloads a file up to so many bytes
