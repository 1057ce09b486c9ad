// A host tells the local network of its game every five seconds, while it takes players.
#pragma once

#include "game/zrnet/link/packet.h"

void netAnnounceSet(bool open);  // for the lobby: on or off, and a host says so at once
void netSetGameOpen(bool open);  // for a running game: whether latecomers may join
bool netIsGameOpen();
void netAnnounceTick();

void netAnnouncementReceiver(const SockAddress& from, Packet& packet);
