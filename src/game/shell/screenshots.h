// The player's pictures of the screen: "scrn0000.bmp" and so on.
#pragma once

void screenshotsCount();       // at start-up: the next one comes after those that are there
void screenshotSaveIfAsked();  // with the frame that has just been drawn
void screenshotSave();         // at once, with all that the player sees
