// The stars behind everything.
#pragma once

void effectsInitTables();
void effectsFreeTables();
void effectsSetViewport(int x, int y, int width, int height);
void effectsDrawFrame();
