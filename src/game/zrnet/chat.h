// Chat during a network game: the last four lines over the main view, the line that is being
// typed, and four macros. The lobby has a chat of its own.
//
// What goes to all players arrives clear. Anything else travels by the ship's radio, and is garbled
// the more the farther it goes and the worse the sender's communications are.
#pragma once

#include <string>
#include <string_view>
#include <vector>

class Packet;

// --- The log. A line stays for ten seconds.

void chatLogAdd(std::string_view line);
void chatLogNotice(std::string_view line);  // into the log, and into the lobby's list
std::vector<std::string> chatLogLines();    // the oldest first
void chatLogFree();                         // at a game's start and end; it closes the entry too

// --- Messages. An empty one is not sent, nor one for a player who isn't there.

void chatSendAll(std::string_view text);
void chatSendTeam(std::string_view text);
void chatSendEnemies(std::string_view text);
void chatSendPrivate(std::string_view text, int slot);
void chatOnMessage(int fromSlot, Packet& packet);  // whatever slot the packet names

// --- The entry line

bool chatIsPrintable(int code);  // what can be typed, here and in the lobby
bool chatIsEntryMode();
void chatSetEntryMode(int on);
int chatHandleKey(int code);  // 0: the entry ends, -1: not for the chat, 1: taken
void chatCycleMode();         // all, team, enemies, then each other player
void chatDrawEntry();         // and the log

// Macros 0 to 3. A value of "options.cfg" is A, T or E for the audience, and then the text.
void chatSetMacro(int macro, std::string_view value);
void chatSendMacro(int macro);
void chatProgramMacro(int macro);  // the next line that is typed becomes it

// --- The shell has a place for a list of players, but nothing opens one

inline bool netOverlayShown() { return false; }
inline void netSetOverlayShown(int) {}
inline int netPlayerListKey(int) { return -1; }
inline void netDrawOverlay() {}
