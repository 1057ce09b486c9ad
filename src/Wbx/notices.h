// Short texts that stack up on the screen and go after a while or with a click, and the scrolling
// window that shows debug output.
#pragma once

#include <string_view>

void winsysNoticeInit();
int winsysNoticeShow(std::string_view text, int color);  // -1 when five are up
void winsysNoticeSetDuration(int milliseconds);
void winsysNoticeRemoveAll();
void winsysNoticeTask(int flags);
void winsysNoticeClick(int button, int value);

// Opens the window when it is closed.
int winsysDebugWindowPrint(std::string_view text);
void winsysDebugWindowClose(int button, int value);
// A key from the keyboard: Esc closes the window, unless a dialog is in front of it, and is used up
// (-1). Any other key comes back.
int winsysDebugWindowKey(int key);
