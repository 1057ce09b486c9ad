// The verbal orders on the head-up display.
#pragma once

void verbalDrawMenu(int x, int y, int width, int height);  // the nine stations, or the path so far
void verbalDrawMenuAt(int x, int y, int height);           // the open menu's lines, at the foot
