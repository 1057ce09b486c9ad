// From the lobby into the game: the links between clients, and the wait until all are ready.
//
// When the host starts the game, every client opens a link to every other one and reports how that
// went. Of two who can't reach each other, the host routes one: it passes on all that this player
// sends and gets. Then each machine gathers its streams in the player group, the clients set their
// clocks and say that they are ready, and the host lets the game begin. A latecomer goes the same
// way alone, and nobody waits for him.
//
// When a link breaks in the game, and the host still hears both ends, he routes one of them too.
#pragma once

#include "game/zrnet/link/packetsocks.h"

void netSendStartLinking();  // the host's Start
void netCheckLinkDeadlines();
std::string netFormatLinkList();  // for the player: a line for each of the others

// --- For the session

void netEnterGame();
void netForgetLink(int slot, int other);
void netOnLinkBroken(int slot, int other);
void netForgetPlayer(int slot);  // on the host: nobody waits for him any longer

// --- For link/dispatch: on a client

void netStartLinking();
void netOnLinkHello(PacketSockStream& incoming, Packet& packet);
void netOnLinkingResult(bool allLinked, bool lateJoin);
void netOnHostRouted(int slot);
void netOnLateJoin(int slot);

// --- And on the host

void netOnLinkReport(int reporter, int other, bool linked);
void netOnPlayerReady(int slot);
void netLateJoinLinks(int slot);  // when he has locked his settings and the game is running
