// The debugging mode "animating": every frame of the window "fullscreen" goes to a file, while a
// small window blinks and offers to stop.
#pragma once

void mainToggleAnimating();  // asks for the folder when it goes on
bool animatingIsOn();
void animatingDrawFrame();  // once a frame of the main view
