#include "game/zrnet/link/dispatch.h"

#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/announce.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "platform/clock.h"

#include <algorithm>

namespace {

constexpr size_t mostEarlyBytes = 64 << 20;

// The ways on which a message can come.
enum class Way : uint32_t {
    // Before the stream is in the player group. On the host:
    stranger = 0x1,
    joiner = 0x2,  // who has a slot
    // On a client:
    hostAsked = 0x4,  // who has not given it a slot yet
    hostInLobby = 0x8,
    caller = 0x10,  // on a stream that the listener has accepted
    // Afterwards:
    client = 0x20,
    host = 0x40,
    peer = 0x80,  // on a link between clients, or wrapped in another message
};
using Ways = Flags<Way>;
constexpr Ways players{Way::client, Way::host, Way::peer};
constexpr Ways anySlot{Way::joiner, Way::hostInLobby, Way::client, Way::host, Way::peer};

struct Sender {
    Way way;
    int slot;
    PacketSockStream* stream;  // null for a wrapped message
};

void dispatch(const Sender& from, Packet& packet);

// --- Lost connections

void onHostsByeInLobby(const Sender& from, Packet&) {
    netSession().links.left.set(hostSlot);
    from.stream->Fail();
}

void onGoodbye(const Sender& from, Packet&) {
    if (!netHasLeft(from.slot))
        netAbove().notice(
            textFormat(langTranslate("%s has left"), playerSlot(from.slot).playerName.c_str()));
    netSession().links.left.set(static_cast<size_t>(from.slot));
}

void netConnectionLost(int slot, int other, bool local) {
    const int own = netGetOwnSlot();
    // Of its own direct links this machine has told the player already.
    const bool known = !local && (own == slot || own == other) && !playerSlot(slot).hostRouted() &&
                       !playerSlot(other).hostRouted();
    if (!known) {
        // Of each player who is gone the host's link tells, and it alone.
        if ((slot == hostSlot || other == hostSlot) && !netHasLeft(slot) && !netHasLeft(other))
            netAbove().notice(textFormat(langTranslate("Connection lost (%s<->%s)"),
                                         playerSlot(slot).playerName.c_str(),
                                         playerSlot(other).playerName.c_str()));
        netAbove().linkLost(slot, other);
    }
    netForgetLink(slot, other);
    netOnLinkBroken(slot, other);
    if (netIsHost())
        netSendToAllPlayers(Packet(NetMessage::connectionLost).WriteShort(slot).WriteShort(other));
    else if (local)
        netSendToHost(Packet(NetMessage::connectionLost).WriteShort(other));
    netAbove().pathChanged(other);
}

void onConnectionLost(const Sender& from, Packet& packet) {
    const int slot = from.way == Way::client ? from.slot : packet.ReadShort();
    const int other = packet.ReadShort();
    // Scripts end the game when the host is lost, and whoever has lost him can't tell him so.
    if (slotIsValid(slot) && slotIsValid(other) && !(netIsHost() && other == hostSlot))
        netConnectionLost(slot, other, false);
}

// --- Through the host

Packet relayed(int source, const Packet& packet) {
    return Packet(NetMessage::relayed).WriteShort(source).WritePacket(packet);
}

// To those who have no link to the sender. A goodbye goes to all, or they could hear from the host
// that his link is lost before they hear it from him.
void netHostForwardPacket(int source, const Packet& packet) {
    if (playerSlot(source).hostRouted() || packet.GetCode() == NetMessage::bye)
        netSendToIncomingExcept(source, relayed(source, packet));
    else
        netSendToHostRouted(relayed(source, packet));
}

void netHandleRelayedPacket(const Sender&, Packet& packet) {
    const int source = packet.ReadShort();
    Packet inner = packet.ReadPacket();
    if (slotIsValid(source)) netReceiveFromPeer(source, inner);
}

void netHostRouteEnvelope(const Sender& from, Packet& packet) {
    const int destination = packet.ReadShort();
    Packet inner = packet.ReadPacket();
    if (!slotIsValid(destination) || packet.ReadFailed()) return;
    if (destination == hostSlot)
        dispatch({Way::peer, from.slot, nullptr}, inner);
    else if (playerSlot(from.slot).hostRouted() || playerSlot(destination).hostRouted())
        netSendToSlot(destination, relayed(from.slot, inner));
}

// --- For the rest of the game

void passUp(const Sender& from, Packet& packet) { netAbove().message(from.slot, packet); }

void onPlayerSettings(const Sender& from, Packet& packet) {
    passUp(from, packet);
    netLateJoinLinks(from.slot);
}

size_t memoryOf(const Packet& packet) {
    return packet.GetFrame().size() + sizeof(EarlyPackets::Entry);
}

void onGameMessage(const Sender& from, Packet& packet) {
    EarlyPackets& early = netSession().earlyPackets;
    // While the queue is replayed, a newer message must not overtake it.
    if (mainIsMissionLoaded() && early.entries.empty()) return passUp(from, packet);
    if (packet.GetCode() == NetMessage::partyRemoved && !mainIsMissionLoaded()) return;
    if (early.bytes + memoryOf(packet) > mostEarlyBytes) return;
    early.bytes += memoryOf(packet);
    early.entries.push_back({from.slot, packet});
}

// Only its owner creates, moves or claims a ship.
void onOwnersMessage(const Sender& from, Packet& packet) {
    if (packet.GetCode() == NetMessage::shipCreated) {
        packet.ReadString();  // class
        packet.ReadString();  // name
    } else if (packet.GetCode() == NetMessage::shipTakenOver) {
        packet.ReadInt();  // its old id
    }
    if (packet.ReadInt() >> 24 != from.slot || packet.ReadFailed()) return;
    packet.Rewind();
    onGameMessage(from, packet);
}

// --- The table

struct Rule {
    NetMessage code;
    Ways ways;
    void (*handle)(const Sender&, Packet&);
};

// The first row that fits counts. Any other code from shipCreated on is a game message, which every
// player may send. Everything else is dropped.
constexpr Rule rules[] = {
    {NetMessage::announcement,
     {Way::hostAsked, Way::hostInLobby, Way::host},
     [](const Sender& from, Packet& packet) {
         netAnnouncementReceiver(SockAddress(from.stream->address()), packet);
     }},
    {NetMessage::joinRequest, Way::stranger,
     [](const Sender& from, Packet& packet) { netOnJoinRequest(*from.stream, packet); }},
    {NetMessage::joinAnswer, Way::hostAsked,
     [](const Sender& from, Packet& packet) { netOnJoinAnswer(*from.stream, packet); }},
    {NetMessage::bye,
     {Way::stranger, Way::joiner, Way::hostAsked, Way::caller},
     [](const Sender& from, Packet&) { from.stream->Fail(); }},
    {NetMessage::bye, Way::hostInLobby, onHostsByeInLobby},
    {NetMessage::bye, players, onGoodbye},  // his streams are about to close
    {NetMessage::kick,
     {Way::hostInLobby, Way::host},
     [](const Sender&, Packet& packet) { netOnKick(packet.ReadInt()); }},

    {NetMessage::lobbyChat, {Way::joiner, Way::hostInLobby, Way::host}, passUp},
    {NetMessage::slotRecord, {Way::hostInLobby, Way::host}, passUp},
    {NetMessage::playerSettings, Way::joiner, onPlayerSettings},
    {NetMessage::gameSettings, Way::hostInLobby, passUp},
    {NetMessage::unlockAll, Way::hostInLobby, passUp},
    {NetMessage::slotString, {Way::joiner, Way::hostInLobby}, passUp},
    {NetMessage::slotString, players, onGameMessage},

    {NetMessage::startLinking, Way::hostInLobby, [](const Sender&, Packet&) { netStartLinking(); }},
    {NetMessage::linkHello, Way::caller,
     [](const Sender& from, Packet& packet) { netOnLinkHello(*from.stream, packet); }},
    {NetMessage::linkReport, Way::joiner,
     [](const Sender& from, Packet& packet) {
         const int other = packet.ReadShort();
         netOnLinkReport(from.slot, other, packet.ReadBool());
     }},
    {NetMessage::linkingResult, Way::hostInLobby,
     [](const Sender&, Packet& packet) {
         const bool allLinked = packet.ReadBool();
         netOnLinkingResult(allLinked, packet.ReadBool());
     }},
    {NetMessage::hostRouted,
     {Way::hostInLobby, Way::host},
     [](const Sender&, Packet& packet) { netOnHostRouted(packet.ReadShort()); }},
    {NetMessage::lateJoin, Way::host,
     [](const Sender&, Packet& packet) { netOnLateJoin(packet.ReadShort()); }},
    {NetMessage::ready, Way::client,
     [](const Sender& from, Packet&) { netOnPlayerReady(from.slot); }},
    {NetMessage::ready, Way::host, [](const Sender&, Packet&) { netEnterGame(); }},
    {NetMessage::connectionLost, {Way::client, Way::host}, onConnectionLost},

    {NetMessage::clockRequest,
     {Way::stranger, Way::joiner, Way::client},
     [](const Sender& from, Packet&) {
         netSendOn(*from.stream, Packet(NetMessage::clockReply).WriteInt(tickCount()));
     }},
    {NetMessage::clockReply,
     {Way::hostInLobby, Way::host},
     [](const Sender&, Packet& packet) {
         netSession().clock.onAnswer(static_cast<uint32_t>(packet.ReadInt()), tickCount());
     }},

    {NetMessage::relayed, Way::host, netHandleRelayedPacket},
    {NetMessage::envelope, Way::client, netHostRouteEnvelope},

    {NetMessage::chat, players, passUp},
    {NetMessage::scriptCall, players, passUp},
    {NetMessage::pingRequest, anySlot, passUp},
    {NetMessage::pingReply, anySlot, passUp},

    {NetMessage::shipCreated, players, onOwnersMessage},
    {NetMessage::shipMotion, players, onOwnersMessage},
    {NetMessage::shipPlacement, players, onOwnersMessage},
    {NetMessage::shipTakenOver, players, onOwnersMessage},
};

void dispatch(const Sender& from, Packet& packet) {
    const NetMessage code = packet.GetCode();
    bool listed = false;
    for (const Rule& rule : rules) {
        if (rule.code != code) continue;
        if (rule.ways.has(from.way)) return rule.handle(from, packet);
        listed = true;
    }
    if (!listed && code >= NetMessage::shipCreated && players.has(from.way))
        onGameMessage(from, packet);
}

bool isForHostAlone(NetMessage code) {
    return code == NetMessage::clockRequest || code == NetMessage::connectionLost ||
           code == NetMessage::ready || code == NetMessage::envelope;
}

void playerHandler(PacketSockStream& link, Packet& packet) {
    const Way way = netIsHost() ? Way::client : link.slot == hostSlot ? Way::host : Way::peer;
    if (way == Way::client && !isForHostAlone(packet.GetCode()))
        netHostForwardPacket(link.slot, packet);
    dispatch({way, link.slot, &link}, packet);
}

}  // namespace

void netConnectionPhaseHandler(PacketSockStream& stream, Packet& packet) {
    const bool hasSlot = stream.slot != noSlot;
    const Way way = netIsHost() ? (hasSlot ? Way::joiner : Way::stranger)
                    : netSession().hostConnection == &stream
                        ? (hasSlot ? Way::hostInLobby : Way::hostAsked)
                        : Way::caller;
    dispatch({way, stream.slot, &stream}, packet);
}

void netReceiveFromPeer(int slot, Packet& packet) { dispatch({Way::peer, slot, nullptr}, packet); }

void netSetConnectionHandlers(PacketSockStream& link) {
    link.packetHandler = playerHandler;
    link.deathHook = [slot = link.slot] { netOnLinkClosed(slot); };
}

void netOnLinkClosed(int slot) {
    if (netIsSlotReachable(slot)) return;
    const bool hostIsLost = slot == hostSlot;
    if (hostIsLost) DropHostConnection();
    netConnectionLost(netGetOwnSlot(), slot, true);
    if (hostIsLost && netPhase() < NetPhase::playing) netOnHostLostInLobby();
    if (!netIsHost()) return;
    // In the game the scripts free his slot, when they have seen to his ships.
    if (netPhase() < NetPhase::playing) netAbove().playerLeft(slot);
    netForgetPlayer(slot);
}

void netProcessQueuedPackets() {
    EarlyPackets& early = netSession().earlyPackets;
    while (!early.entries.empty()) {
        EarlyPackets::Entry entry = std::move(early.entries.front());
        early.entries.pop_front();
        early.bytes -= memoryOf(entry.packet);
        netAbove().message(entry.slot, entry.packet);
    }
}

void netClearQueuedPackets() { netSession().earlyPackets = {}; }
