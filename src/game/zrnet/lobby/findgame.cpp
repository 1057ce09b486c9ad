#include "game/zrnet/lobby/findgame.h"

#include "base/notyet.h"

void gameListUpdate(std::string_view, const SockAddress&, bool, bool) { NOT_YET(); }

void gameListExpire() { NOT_YET(); }

void gameListClear() { NOT_YET(); }

JoinResult lobbyJoinAnswer(const JoinAnswer&) {
    NOT_YET();
    return {};
}

void lobbyConnectFailed(std::string_view) { NOT_YET(); }
