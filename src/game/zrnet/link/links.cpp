#include "game/zrnet/link/links.h"

#include "base/text.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/dispatch.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"
#include "platform/clock.h"

#include <algorithm>

namespace {

constexpr uint32_t hostPatienceMs = 15'000, clientPatienceMs = 30'000;
constexpr uint32_t brokenLinkMs = 2000;  // by then the host knows whether he has lost one himself

NetLinks& links() { return netSession().links; }
std::optional<uint32_t>& deadline(int slot) { return links().deadlines[static_cast<size_t>(slot)]; }
LinkStatus& status(int reporter, int other) {
    return links().table.at(reporter).status[static_cast<size_t>(other)];
}

bool isOtherClient(int slot) {
    return slotIsValid(slot) && slot != hostSlot && slot != netGetOwnSlot();
}

bool isConnected(int slot) {
    return links().table.contains(slot) && links().table.at(slot).connected;
}

void expect(int slot) {
    links().table[slot] = {};
    deadline(slot) = tickCount() + (netIsHost() ? hostPatienceMs : clientPatienceMs);
}

// Whoever has not locked his settings stays in the game room, and calls when he comes.
void beginLinking() {
    netSetNetworkState(NetPhase::linking);
    links() = {};
    for (int slot = 0; slot < slotCount; ++slot)
        if (isOtherClient(slot) && playerSlot(slot).human() && playerSlot(slot).locked)
            expect(slot);
}

bool isSameMachine(const SockAddress& one, SockAddress other) {
    other.SetPort(one.Port());
    return one.Equals(other);
}

std::vector<PacketSockStream*> linksTo(int slot, const PacketSockGroupStream& group) {
    auto streams = group.Live();
    std::erase_if(streams, [slot](const PacketSockStream* stream) { return stream->slot != slot; });
    return streams;
}

// --- The player group

// Both clients of a pair open a link. The one with the lower slot decides which stays.
std::vector<PacketSockStream*> takeLinksTo(int slot) {
    PacketSockGroupStream& open = netSession().XConnectedSocketGroup;
    auto streams = linksTo(slot, open);
    for (const PacketSockStream* stream : streams) open.Remove(*stream);
    const size_t kept = playerSlot(slot).hostRouted() ? 0 : netGetOwnSlot() < slot ? 1 : 2;
    for (; streams.size() > kept; streams.pop_back()) streams.back()->FailQuietly();
    return streams;
}

void netAssignPlayerSocket(int slot) {
    if (!playerSlot(slot).human() || slot == netGetOwnSlot()) return;
    NetSession& session = netSession();
    const auto streams = session.isHost     ? linksTo(slot, session.IncomingSocketGroup)
                         : slot == hostSlot ? std::vector{session.hostConnection.get()}
                                            : takeLinksTo(slot);
    for (PacketSockStream* stream : streams) {
        if (!stream) continue;
        netSetConnectionHandlers(*stream);
        session.PlayerSocketGroup.Add(*stream);
    }
}

// What peers have sent before this machine knew that the game had begun for them.
void handOverKeptPackets() {
    const auto players = netSession().PlayerSocketGroup.Live();
    for (const auto& stream : std::vector<Ref<PacketSockStream>>(players.begin(), players.end()))
        if (stream && netSession().hostConnection != stream) stream->HandOverKept();
}

void netBuildPlayerGroup() {
    netSetNetworkState(NetPhase::linked);
    netSession().PlayerSocketGroup.Clear();
    for (int slot = 0; slot < slotCount; ++slot) netAssignPlayerSocket(slot);
}

// --- The host

void netReadyCheck() {
    if (netPhase() != NetPhase::linked || links().awaited.any()) return;
    netSendToIncomingExcept(hostSlot, Packet(NetMessage::ready));
    netEnterGame();
}

Packet linkingResult(bool allLinked, bool lateJoin) {
    return Packet(NetMessage::linkingResult).WriteBool(allLinked).WriteBool(lateJoin);
}

void netMakeHostRouted(int slot) {
    playerSlot(slot).routed = true;
    netSendToAuthorized(Packet(NetMessage::hostRouted).WriteShort(slot));
}

bool hasReportedAll(int reporter) {
    return std::ranges::all_of(links().table, [reporter](const auto& other) {
        return other.first == reporter || status(reporter, other.first) != LinkStatus::unreported;
    });
}

bool needsRouting(int slot) {
    return !playerSlot(slot).hostRouted() &&
           std::ranges::any_of(links().table, [slot](const auto& entry) {
               const int later = entry.first;
               return later > slot && !playerSlot(later).hostRouted() &&
                      status(slot, later) != LinkStatus::linked &&
                      status(later, slot) != LinkStatus::linked;
           });
}

// On the reports that there are.
void settleLinks() {
    for (const auto& [slot, entry] : links().table)
        if (needsRouting(slot)) netMakeHostRouted(slot);
    netSendToAuthorized(linkingResult(true, false));
    links().deadlines = {};
    netBuildPlayerGroup();
    for (const PacketSockStream* stream : netSession().PlayerSocketGroup.Live())
        links().awaited.set(static_cast<size_t>(stream->slot));
    netReadyCheck();
}

void settleLinksWhenReported() {
    const auto reported = [](const auto& entry) { return hasReportedAll(entry.first); };
    if (netPhase() == NetPhase::linking && std::ranges::all_of(links().table, reported))
        settleLinks();
}

void netLateJoinDone(int slot, bool allLinked) {
    deadline(slot).reset();
    links().left.reset(static_cast<size_t>(slot));
    PacketSockStream* stream = netSession().IncomingSocketGroup.FindBySlot(slot);
    if (!stream) return;
    if (!allLinked) netMakeHostRouted(slot);
    netSendOn(*stream, linkingResult(allLinked, true));
    netAssignPlayerSocket(slot);
    netSendToAllPlayers(Packet(NetMessage::lateJoin).WriteShort(slot));
    netAbove().pathChanged(slot);
    netAbove().playerJoinedLate(slot);
}

void forgetBrokenLinksOf(int slot) {
    std::erase_if(links().broken, [slot](const auto& link) {
        return link.first.first == slot || link.first.second == slot;
    });
}

// Of two who have lost each other, but not the host, the one with more such losses is routed.
void mendBrokenLinks() {
    auto& broken = links().broken;
    const auto losses = [&](int slot) {
        return std::ranges::count_if(broken, [slot](const auto& link) {
            return link.first.first == slot || link.first.second == slot;
        });
    };
    const auto isDirect = [](int slot) {
        return !playerSlot(slot).hostRouted() && netSession().PlayerSocketGroup.FindBySlot(slot);
    };
    while (!broken.empty()) {
        const auto due = std::ranges::find_if(broken, [](const auto& link) {
            return static_cast<int32_t>(tickCount() - link.second) > 0;
        });
        if (due == broken.end()) return;
        const auto [one, other] = due->first;
        const int routed = losses(one) < losses(other) ? other : one;
        broken.erase(due);
        if (isDirect(one) && isDirect(other)) netMakeHostRouted(routed);
    }
}

// --- A client

void report(int slot, bool linked) {
    netSendToHost(Packet(NetMessage::linkReport).WriteShort(slot).WriteBool(linked));
}

void sendHello(PacketSockStream& stream) {
    netSendOn(stream,
              Packet(NetMessage::linkHello).WriteShort(netGetOwnSlot()).WriteShort(stream.slot));
}

[[nodiscard]] bool netRegisterLink(PacketSockStream& stream) {
    NetSession& session = netSession();
    if (isConnected(stream.slot) ||
        linksTo(stream.slot, session.XConnectedSocketGroup).size() >= 2) {
        stream.Fail();
        return false;
    }
    session.IncomingSocketGroup.Remove(stream);
    session.PendingXConnectSocketGroup.Remove(stream);
    session.XConnectedSocketGroup.Add(stream);
    stream.packetHandler = [](PacketSockStream& link, Packet& packet) { link.Keep(packet); };
    return true;
}

// On a link that this machine has opened, until the answer to its hello.
void ConnectInputHandler(PacketSockStream& stream, Packet& packet) {
    if (packet.GetCode() == NetMessage::announcement) return;
    const int from = packet.ReadShort(), to = packet.ReadShort();
    if (packet.GetCode() != NetMessage::linkHello || to != netGetOwnSlot() || from != stream.slot ||
        !links().table.contains(from))
        return stream.Fail();
    if (!netRegisterLink(stream)) return;
    report(from, true);
    links().table.at(from).connected = true;
}

void openLink(int slot) {
    NetSession& session = netSession();
    auto& stream = session.Create<PacketSockStream>(session.protocol);
    stream.slot = slot;
    stream.connectHandler = sendHello;
    stream.packetHandler = ConnectInputHandler;
    stream.deathHook = [&stream] {
        if (netSession().PendingXConnectSocketGroup.Contains(stream)) report(stream.slot, false);
    };
    session.PendingXConnectSocketGroup.Add(stream);
    SockAddress address = playerSlot(slot).address;
    address.SetPort(netStreamPort);
    if (stream.ConnectNonBlocking(address) != SockResult::ok) stream.Fail();
}

// From now on he is reached through the host.
void reroute(int slot) {
    const auto direct = linksTo(slot, netSession().PlayerSocketGroup);
    for (PacketSockStream* stream : direct) stream->FailQuietly();
    const bool wasLost = links().broken.erase(std::minmax(slot, netGetOwnSlot())) > 0;
    if (netPhase() != NetPhase::playing || (direct.empty() && !wasLost)) return;
    netAbove().pathChanged(slot);
    netAbove().playerRerouted(slot);
}

void giveUp(const char* reason) {
    const std::string text = std::string(langTranslate(reason)) + "\n\n" + netFormatLinkList();
    netSetGameInProgress(false);
    netAbove().linkingFailed(text);
}

const char* linkListFormat(int slot) {
    if (slot == netGetOwnSlot()) return "We are slot %d [%s]\n";
    if (slot == hostSlot) return "Connected to host slot %d [%s]\n";
    if (!playerSlot(slot).human()) return nullptr;
    if (isConnected(slot)) return "Connected to slot %d [%s]\n";
    if (playerSlot(slot).hostRouted()) return "Slot %d is host routed [%s]\n";
    if (playerSlot(netGetOwnSlot()).hostRouted()) return "Host routed to slot %d [%s]\n";
    return netIsHost() ? "Host connected to slot %d [%s]\n" : "No connection to %d [%s]\n";
}

}  // namespace

void netSendStartLinking() {
    if (netPhase() >= NetPhase::linking) return;
    netSendToAuthorized(Packet(NetMessage::startLinking));
    beginLinking();
    netAbove().linkingStarted();
    settleLinksWhenReported();  // a single client has nothing to report
}

void netStartLinking() {
    if (netPhase() >= NetPhase::linking) return;
    netSession().clock = {};  // an earlier start may have broken off
    beginLinking();
    for (const auto& [slot, entry] : links().table)
        playerSlot(slot).hostRouted() ? report(slot, true) : openLink(slot);
    netAbove().linkingStarted();
}

void netOnLinkHello(PacketSockStream& incoming, Packet& packet) {
    const int from = packet.ReadShort(), to = packet.ReadShort();
    // Anybody can call, but the host has said who is where.
    if (to != netGetOwnSlot() || !isOtherClient(from) || !playerSlot(from).human() ||
        !isSameMachine(playerSlot(from).address, incoming.address()))
        return incoming.Fail();
    // He enters the game only now, so an older link to this slot is dead.
    if (netPhase() == NetPhase::playing) {
        const NetSession& session = netSession();
        for (const auto* group : {&session.PlayerSocketGroup, &session.XConnectedSocketGroup})
            for (PacketSockStream* old : linksTo(from, *group)) old->FailQuietly();
        links().table.erase(from);
    }
    incoming.slot = from;
    if (netRegisterLink(incoming)) sendHello(incoming);
}

void netOnLinkReport(int reporter, int other, bool linked) {
    if (!slotIsValid(other) || !links().table.contains(reporter) || !deadline(reporter)) return;
    if (status(reporter, other) == LinkStatus::linked) return;
    status(reporter, other) = linked ? LinkStatus::linked : LinkStatus::failed;
    if (netPhase() == NetPhase::linking)
        settleLinksWhenReported();
    else if (!linked && links().table.contains(other))
        netLateJoinDone(reporter, false);
    else if (hasReportedAll(reporter))
        netLateJoinDone(reporter, true);
}

void netOnHostRouted(int slot) {
    if (!slotIsValid(slot)) return;
    playerSlot(slot).routed = true;
    const NetSession& session = netSession();
    for (const auto* group : {&session.PendingXConnectSocketGroup, &session.XConnectedSocketGroup})
        for (PacketSockStream* stream : group->Live())
            if (slot == netGetOwnSlot() || slot == stream->slot) stream->Fail();
    for (int other = 0; !netIsHost() && other < slotCount; ++other)
        if (isOtherClient(other) && (slot == netGetOwnSlot() || slot == other)) reroute(other);
}

void netOnLinkingResult(bool allLinked, bool lateJoin) {
    if (netPhase() != NetPhase::linking) return;
    if (!allLinked && !lateJoin)
        return giveUp("Connections between all clients could not be established");
    if (lateJoin) {
        links().enterAfterSync = true;
    } else {
        links().readyAfterSync = true;
        links().deadlines = {};
        // The host has done without these. Here nobody would ever read them.
        netSession().PendingXConnectSocketGroup.FailAllQuietly();
    }
    netBuildPlayerGroup();
    netSendTimeSyncRequest();
    handOverKeptPackets();
}

void netOnPlayerReady(int slot) {
    links().awaited.reset(static_cast<size_t>(slot));
    netReadyCheck();
}

void netEnterGame() {
    if (netPhase() != NetPhase::linked) return;
    links().deadlines = {};
    netSetNetworkState(NetPhase::playing);
    netAbove().gameBegins();
}

void netLateJoinLinks(int slot) {
    PacketSockStream* stream = netSession().IncomingSocketGroup.FindBySlot(slot);
    if (!stream || !netGameActive() || !playerSlot(slot).locked || deadline(slot)) return;
    expect(slot);
    // Others who are just coming don't know of him. He calls them.
    for (const auto& [other, entry] : links().table)
        if (other != slot) status(other, slot) = LinkStatus::linked;
    netSendOn(*stream, Packet(NetMessage::startLinking));
    if (hasReportedAll(slot)) netLateJoinDone(slot, true);
}

void netOnLateJoin(int slot) {
    if (slot == netGetOwnSlot()) netSession().lateJoiner = true;
    if (!isOtherClient(slot)) return;
    links().left.reset(static_cast<size_t>(slot));
    forgetBrokenLinksOf(slot);
    netAssignPlayerSocket(slot);
    netAbove().pathChanged(slot);
    netAbove().playerJoinedLate(slot);
    handOverKeptPackets();
}

void netForgetLink(int slot, int other) {
    if (links().table.contains(slot)) status(slot, other) = LinkStatus::unreported;
    if (links().table.contains(other)) status(other, slot) = LinkStatus::unreported;
    // The host keeps those that it still hears: a latecomer has to link to them.
    if (!netIsHost()) links().table.erase(other);
}

void netOnLinkBroken(int slot, int other) {
    if (slot != hostSlot && other != hostSlot)
        links().broken.emplace(std::minmax(slot, other), tickCount() + brokenLinkMs);
}

void netForgetPlayer(int slot) {
    links().table.erase(slot);
    forgetBrokenLinksOf(slot);
    deadline(slot).reset();
    settleLinksWhenReported();
    netOnPlayerReady(slot);
}

void netCheckLinkDeadlines() {
    for (int slot = 0; slot < slotCount; ++slot) {
        if (!deadline(slot) || static_cast<int32_t>(tickCount() - *deadline(slot)) <= 0) continue;
        if (!netIsHost()) return giveUp("Timed out attempting to connect to clients");
        netPhase() == NetPhase::linking ? settleLinks() : netLateJoinDone(slot, false);
    }
    if (netIsHost()) mendBrokenLinks();
}

std::string netFormatLinkList() {
    std::string text;
    for (int slot = 0; slot < slotCount; ++slot)
        if (const char* format = linkListFormat(slot))
            text += textFormat(langTranslate(format), slot, playerSlot(slot).playerName.c_str());
    return text;
}
