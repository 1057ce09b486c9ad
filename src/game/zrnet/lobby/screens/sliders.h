// The sliders for the game's speed and bandwidth, which edit the settings' edit copy.
#pragma once

#include "game/screen/controls/slider.h"

void lobbyAddSliders(ScreenArea bandwidthText);

// Between a slider's position and its value, which goes in steps.
double netGameSpeedAt(int position, ScreenRange range);
int netGameSpeedPosition(double speed, ScreenRange range);
int netBandwidthAt(int position, ScreenRange range);
int netBandwidthPosition(int bandwidth, ScreenRange range);

const char* netBandwidthDescription(int bandwidth);
