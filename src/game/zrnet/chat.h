// Chat, the list of players, and the ping display over the main view.
#pragma once

#include <string_view>

class Packet;

void chatOnMessage(int fromSlot, Packet& packet);  // whatever slot the packet names
void chatLogNotice(std::string_view line);         // into the log, and into the lobby's list
void chatLogFree();

bool chatIsPrintable(int code);  // what can be typed, here and in the lobby
bool chatIsEntryMode();
void chatSetEntryMode(int on);
int chatHandleKey(int code);  // 0: the entry ends, -1: not for the chat, 1: taken
void chatSetMacro(int macro, std::string_view value);
int chatSendAll(std::string_view text);
void chatSendMacro(int macro);
void chatProgramMacro(int macro);
void chatCycleMode();
void netTogglePingDisplay();
void chatDrawEntry();

bool netOverlayShown();
void netSetOverlayShown(int shown);
int netPlayerListKey(int code);  // the same answers
void netDrawOverlay();
void netDrawPing();
void netStubA();
void netStubB();
