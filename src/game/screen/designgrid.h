// Screens are laid out on a grid of 640 x 480, whatever the size of the display.
#pragma once

// In pixels, rounded up. Values far beside the screen are clamped first.
int screenX(int x);
int screenY(int y);
int nearScreen(int pixels);  // clamped, so that sums of coordinates can't overflow
