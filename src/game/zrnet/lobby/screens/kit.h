// The controls as the lobby's screens use them: in its font and colors, with translated help.
#pragma once

#include "game/screen/controls/container.h"
#include "game/zrnet/lobby/screens/layout.h"

struct LobbyHelp {
    const char *title = "", *text = "";
};
constexpr LobbyHelp lobbyCancelHelp{"Cancel", "Clicking here will remove you from this screen."};

int lobbyNormalColor();
int lobbyHighlightColor();
int lobbyDisabledColor();

using LobbyAction = std::function<void()>;

void lobbyAddButton(int id, ScreenArea area, LobbyAction action, LobbyHelp help = {});
void lobbyAddHelpButton(int id, ScreenArea area);
// Two buttons that repeat while they are held: up with this id and step 1, down with the next.
void lobbyAddArrows(int id, ScreenArea up, const std::function<void(int step)>& change,
                    LobbyHelp upHelp = {}, LobbyHelp downHelp = {});
void lobbyAddText(int id, ScreenArea area, LobbyHelp help = {});
// What is typed replaces a proposal.
void lobbyAddInput(int id, ScreenArea area, std::string& text, size_t longest, LobbyHelp help = {},
                   bool proposal = false);
void lobbyAddPasswordInput(int id, ScreenArea area, std::string& text);
void lobbyAddList(int id, const lobbyLayout::List& place, ScreenListSetup setup,
                  LobbyHelp help = {});

void lobbySetHelp(ScreenControl* control, LobbyHelp help);
void lobbySelectLine(int listId, int index);  // and scrolls to it
