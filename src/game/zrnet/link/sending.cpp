#include "game/zrnet/link/sending.h"

#include "game/ship/record.h"
#include "game/ship/ship.h"
#include "game/zrnet/link/session.h"

#include <algorithm>

namespace {

constexpr uint32_t logSpanMs = 3000;

void sendToHumans(const Packet& packet, bool ofOwnTeam) {
    const int ownTeam = playerSlot(netGetOwnSlot()).team;
    for (int slot = 0; slot < slotCount; ++slot)
        if (playerSlot(slot).human() && (playerSlot(slot).team == ownTeam) == ofOwnTeam)
            netSendToSlot(slot, packet);
}

std::vector<PacketSockStream*> socketsOfSlot(int slot) {
    std::vector<PacketSockStream*> found;
    if (!slotIsValid(slot)) return found;
    const NetSession& session = netSession();
    if (session.hostConnection && session.hostConnection->slot == slot)
        found.push_back(session.hostConnection.get());
    for (const PacketSockGroupStream* group :
         {&session.AuthSocketGroup, &session.IncomingSocketGroup,
          &session.PendingXConnectSocketGroup, &session.XConnectedSocketGroup,
          &session.PlayerSocketGroup})
        for (PacketSockStream* stream : group->Live())
            if (stream->slot == slot && std::ranges::count(found, stream) == 0)
                found.push_back(stream);
    return found;
}

bool hasLiveStream(int slot) {
    return netSession().AnyLive([slot](const Sock& sock) {
        const auto* stream = dynamic_cast<const PacketSockStream*>(&sock);
        return stream && stream->slot == slot;
    });
}

int countLiveShips(bool ownOnly) {
    int count = 0;
    for (const Ship& ship : ships())
        count += ship.netId != 0 && !ship.flags.has(ShipState::hidden) &&
                 (!ownOnly || ship.netId >> 24 == netGetOwnSlot());
    return count;
}

}  // namespace

void netSendOn(PacketSockStream& stream, const Packet& packet) {
    if (packet.LostAField()) return;
    stream.Send(packet);
    NetSession& session = netSession();
    auto& entries = session.sendLog.entries;
    if (entries.empty() || entries.back().time != session.now())
        entries.push_back({session.now(), 0});
    entries.back().bytes += packet.GetPayloadLength();
    session.sendLog.sum += packet.GetPayloadLength();
}

void netSendToGroup(const PacketSockGroupStream& group, const Packet& packet) {
    for (PacketSockStream* stream : group.Live()) netSendOn(*stream, packet);
}

void netSendToHost(const Packet& packet) {
    if (const auto& host = netSession().hostConnection) netSendOn(*host, packet);
}

void netSendToSlot(int slot, const Packet& packet) {
    if (!slotIsValid(slot) || slot == netGetOwnSlot()) return;
    PacketSockStream* direct = netSession().PlayerSocketGroup.FindBySlot(slot);
    if (direct && slot != hostSlot)
        netSendOn(*direct, packet);
    else if (!netIsHost())
        netSendToHost(Packet(NetMessage::envelope).WriteShort(slot).WritePacket(packet));
}

void netSendToAllPlayers(const Packet& packet) {
    // For a while there can be two links to a client, and he is to hear it once.
    const PacketSockGroupStream& players = netSession().PlayerSocketGroup;
    for (int slot = 0; slot < slotCount; ++slot)
        if (PacketSockStream* stream = players.FindBySlot(slot)) netSendOn(*stream, packet);
}

void netSendToTeam(const Packet& packet) { sendToHumans(packet, true); }
void netSendToEnemies(const Packet& packet) { sendToHumans(packet, false); }

void netSendToHostRouted(const Packet& packet) {
    for (int slot = hostSlot + 1; slot < slotCount; ++slot)
        if (playerSlot(slot).hostRouted()) netSendToSlot(slot, packet);
}

void netSendToAuthorized(const Packet& packet) {
    netSendToGroup(netSession().AuthSocketGroup, packet);
}

void netSendToIncoming(const Packet& packet) {
    netSendToGroup(netSession().IncomingSocketGroup, packet);
}

void netSendToIncomingExcept(int slot, const Packet& packet) {
    for (PacketSockStream* stream : netSession().IncomingSocketGroup.Live())
        if (stream->slot != noSlot && stream->slot != slot) netSendOn(*stream, packet);
}

bool netRemoveSocketsOfSlot(int slot) {
    const auto streams = socketsOfSlot(slot);
    for (PacketSockStream* stream : streams) stream->Fail();
    return !streams.empty();
}

bool netShutdownSocketsOfSlot(int slot, bool receive, bool send) {
    const auto streams = socketsOfSlot(slot);
    for (PacketSockStream* stream : streams) stream->Shutdown(receive, send);
    return !streams.empty();
}

PacketSockStream* netFindSocketForSlot(int slot) {
    const auto streams = socketsOfSlot(slot);
    return streams.empty() ? nullptr : streams.front();
}

bool netIsSlotReachable(int slot) {
    if (!slotIsValid(slot)) return false;
    if (hasLiveStream(slot)) return true;
    return hasLiveStream(hostSlot) &&
           (playerSlot(slot).hostRouted() || playerSlot(netGetOwnSlot()).hostRouted());
}

void netClearSendLog() { netSession().sendLog = {}; }

void netTrimSendLog() {
    const uint32_t now = netSession().now();
    SendLog& log = netSession().sendLog;
    if (now < logSpanMs) return netClearSendLog();
    while (!log.entries.empty() && now - log.entries.front().time > logSpanMs) {
        log.sum -= log.entries.front().bytes;
        log.entries.pop_front();
    }
}

uint32_t netSendRate() {
    return static_cast<uint32_t>(netSession().sendLog.sum * 1000 / logSpanMs);
}

uint32_t netBandwidthShare() {
    uint32_t shares = 1;
    for (int slot = hostSlot + 1; slot < slotCount; ++slot) shares += playerSlot(slot).hostRouted();
    return netSession().bandwidthBudget / shares;
}

bool netUnderBandwidthLimit() {
    int64_t limit = netBandwidthShare();
    if (const int own = netCountOwnLiveShips(); own > 0) limit = limit * own / netCountLiveShips();
    return netSendRate() < limit;
}

int netCountLiveShips() { return countLiveShips(false); }
int netCountOwnLiveShips() { return countLiveShips(true); }
