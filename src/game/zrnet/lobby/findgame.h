// The games that have announced themselves, and how a join ends.
#pragma once

#include "game/zrnet/link/listener.h"

#include <optional>

// --- gamelist.cpp. A game stays until it closes or has been silent for ten seconds.

void gameListUpdate(std::string_view name, const SockAddress& address, bool hasPassword, bool open);
void gameListExpire();
void gameListClear();

const std::vector<std::string>& gameListNames();  // in the order of their arrival
void gameListSelect(int index);                   // -1: none. The selection stays with its game
int gameListSelected();
std::optional<SockAddress> gameListGetSelectedAddress();

// --- screens/join.cpp

void lobbySetJoinAddress(std::string_view text);
JoinResult lobbyJoinAnswer(const JoinAnswer& answer);
// These tell the player, and leave the session.
void lobbyConnectFailed(std::string_view reason);
void lobbyTellHostHasLeft();
