#include "game/zrnet/link/announce.h"

#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "platform/clock.h"

namespace {

constexpr uint32_t periodMs = 5000;

void netSendAnnouncement(bool open) {
    NetSession& session = netSession();
    session.lastAnnouncement = tickCount();
    Packet packet(NetMessage::announcement);
    packet.WriteString(session.gameName).WriteBool(!session.password.empty());
    packet.WriteBool(open).WriteString(netVersion);
    // A game that was started from the command line has no such socket.
    if (session.datagramSocket) session.datagramSocket->SendBroadcast(netDatagramPort, packet);
    netSendToIncoming(packet);
}

}  // namespace

void netAnnounceSet(bool open) {
    netSession().announcing = open;
    if (netIsHost()) netSendAnnouncement(open);
}

void netSetGameOpen(bool open) {
    if (open != netSession().announcing) netAnnounceSet(open);
    netSession().gameOpen = open;
}

bool netIsGameOpen() { return netSession().gameOpen; }

void netAnnounceTick() {
    const NetSession& session = netSession();
    if (session.announcing && session.isHost && tickCount() - session.lastAnnouncement >= periodMs)
        netSendAnnouncement(true);
}

void netAnnouncementReceiver(const SockAddress& from, Packet& packet) {
    if (packet.GetCode() != NetMessage::announcement) return;
    const std::string name = packet.ReadString();
    const bool hasPassword = packet.ReadBool(), open = packet.ReadBool();
    if (packet.ReadString() != netVersion) return;
    SockAddress host = from;
    host.SetPort(netStreamPort);
    netAbove().gameAnnounced(name, host, hasPassword, open);
}
