// The way up from the session: what it tells the lobby, the chat, the ships and the scripts.
//
// The game's own is in zrnet/wiring.cpp. Any of these may run scripts and poll the input.
#pragma once

#include "game/zrnet/link/packetsocks.h"

struct JoinAnswer {
    bool passwordOk = false, slotFree = false, accepting = false, versionOk = false;
    bool accepted() const { return passwordOk && slotFree && accepting && versionOk; }
};
// To try again, with another password, the connection stays open.
enum class JoinResult { joined, tryAgain, refused };

class SessionListener {
public:
    virtual ~SessionListener() = default;

    // --- Finding and joining
    virtual void gameAnnounced(std::string_view /*name*/, const SockAddress&, bool /*hasPassword*/,
                               bool /*open*/) {}
    virtual void protocolChanged() {}
    virtual JoinResult joinAnswered(const JoinAnswer&) { return JoinResult::refused; }
    virtual bool inGameLobby() { return false; }  // on a screen that needs the host
    // The session is left after either.
    virtual void connectionFailed(std::string_view /*reason*/) {}
    virtual void hostLeftLobby() {}  // the host has ended the game that this player waits for
    // On the host. The stream has its slot, which is to be filled.
    virtual void playerJoined(PacketSockStream&, std::string_view /*name*/, const SockAddress&) {}
    virtual void playerLeft(int /*slot*/) {}  // before his game began

    // --- From the lobby into the game
    virtual void linkingStarted() {}
    virtual void linkingFailed(std::string_view /*text*/) {}
    virtual void gameBegins() {}
    virtual void playerJoinedLate(int /*slot*/) {}

    // --- In the game, and its end
    virtual void linkLost(int /*slot*/, int /*other*/) {}
    virtual void pathChanged(int /*slot*/) {}     // what was measured of it is void
    virtual void playerRerouted(int /*slot*/) {}  // what he has sent of late may be lost
    virtual void notice(std::string_view /*line*/) {}
    virtual void gameInProgressSet(bool) {}
    virtual void sessionLeft() {}

    // A message that isn't the session's own, from a slot that may send it.
    virtual void message(int /*slot*/, Packet&) {}
};
