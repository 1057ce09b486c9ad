// A frame of one pixel round the current named window.
#pragma once

void screenBorderFill();  // over a window cleared to colour 0
