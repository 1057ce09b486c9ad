// The games that have announced themselves, and how a join ends.
#pragma once

#include "game/zrnet/link/listener.h"

void gameListUpdate(std::string_view name, const SockAddress& address, bool hasPassword, bool open);
void gameListExpire();
void gameListClear();

JoinResult lobbyJoinAnswer(const JoinAnswer& answer);
void lobbyConnectFailed(std::string_view reason);
