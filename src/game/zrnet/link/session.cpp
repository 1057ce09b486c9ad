#include "game/zrnet/link/session.h"

#include "base/state.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/dispatch.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/lobby/cmdline.h"
#include "platform/clock.h"

namespace {

constexpr size_t mostStrangers = 32;

struct Sessions {
    NetSession own;
    NetSession* installed = nullptr;
    SessionListener nobody;
};
ProgramState<Sessions> sessions;

void onAccept(PacketSockStream& stream) {
    PacketSockGroupStream& incoming = netSession().IncomingSocketGroup;
    stream.packetHandler = netConnectionPhaseHandler;
    incoming.Add(stream);
    // Anybody can connect. Of too many who have not joined, the oldest goes.
    auto strangers = incoming.Live();
    std::erase_if(strangers, [](const PacketSockStream* one) { return one->slot != noSlot; });
    if (strangers.size() > mostStrangers) strangers.front()->Fail();
}

void closeConnections() {
    NetSession& session = netSession();
    DropHostConnection();
    session.Delete(session.listener.get());
    for (PacketSockGroupStream* group :
         {&session.AuthSocketGroup, &session.IncomingSocketGroup, &session.PlayerSocketGroup,
          &session.PendingXConnectSocketGroup, &session.XConnectedSocketGroup}) {
        group->FailAllQuietly();
        group->Clear();
    }
    session.links = {};
}

}  // namespace

NetSession& netSession() { return sessions->installed ? *sessions->installed : sessions->own; }
void netSessionInstall(NetSession* session) { sessions->installed = session; }
SessionListener& netAbove() { return netSession().above ? *netSession().above : sessions->nobody; }

void netSetHost(bool host) {
    netSession().isHost = host;
    if (host) netState().ownSlot = hostSlot;
}

bool SetupPorts() {
    NetSession& session = netSession();
    if (!session.started()) return false;
    if (!netCmdLineStart()) {
        session.Delete(session.datagramSocket.get());
        auto& socket = session.Create<PacketSockDGRAM>(session.protocol);
        if (socket.BindDatagram(netDatagramPort) != SockResult::ok) {
            session.Delete(&socket);
            return false;
        }
        socket.datagramHandler = netAnnouncementReceiver;
        session.datagramSocket = &socket;
    }
    session.Delete(session.listener.get());
    DropHostConnection();
    session.links.readyAfterSync = false;
    return true;
}

bool netSetProtocol(NetProtocol protocol) {
    NetSession& session = netSession();
    if (std::exchange(session.protocol, protocol) == protocol) return true;
    if (!SetupPorts()) {
        session.protocol = NetProtocol::none;
        return false;
    }
    netAbove().protocolChanged();
    return true;
}

bool netStartListening() {
    NetSession& session = netSession();
    session.Delete(session.listener.get());
    auto& listener = session.Create<PacketSockListenStream>(session.protocol);
    if (listener.Listen(netStreamPort) != SockResult::ok) {
        session.Delete(&listener);
        return false;
    }
    listener.acceptHandler = onAccept;
    session.listener = &listener;
    return true;
}

void netSessionTick() {
    NetSession& session = netSession();
    session.Tick();
    if (session.isHost || !session.clock.synced()) return;
    session.clock.update(tickCount());
    netSendTimeSyncRequest();
    if (!session.hostConnection) return;
    if (std::exchange(session.links.readyAfterSync, false))
        netSendToHost(Packet(NetMessage::ready));
    if (std::exchange(session.links.enterAfterSync, false)) netEnterGame();
}

void netSetGameInProgress(bool inProgress) {
    netState().gameActive = inProgress;
    if (!inProgress) {
        netSendBye();
        netSetGameOpen(false);
        closeConnections();
        netClearSendLog();
        netSession().clock = {};
        netSetNetworkState(NetPhase::none);
    }
    netAbove().gameInProgressSet(inProgress);
}

void netLeaveSession() {
    closeConnections();
    if (netSession().announcing) netAnnounceSet(false);
    if (!netGameActive()) netSetNetworkState(NetPhase::none);
    netAbove().sessionLeft();
}
