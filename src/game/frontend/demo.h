// A screen that shows numbered pictures, one after another.
#pragma once

bool demoIsRunning();
void demoShowFrames();
