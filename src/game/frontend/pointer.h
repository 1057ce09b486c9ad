// The game's mouse pointers.
#pragma once

void mouseShow();
void mouseHide();
