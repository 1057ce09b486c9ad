// A frame of one pixel round the current named window. No screen draws one at present.
#pragma once

void screenBorderFill();  // over a window cleared to colour 0
