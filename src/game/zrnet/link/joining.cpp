#include "game/zrnet/link/joining.h"

#include "base/text.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/dispatch.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"

namespace {

void failJoin(const char* reason) {
    netAbove().connectionFailed(langTranslate(reason));
    netLeaveSession();
}

int lowestOpenSlot() {
    for (int slot = hostSlot + 1; slot < slotCount; ++slot)
        if (playerSlot(slot).type == SlotType::open) return slot;
    return noSlot;
}

// While links are formed and the game is about to begin, a newcomer would get none.
bool takesPlayers() {
    return netGameActive() ? netSession().gameOpen : netPhase() == NetPhase::lobby;
}

void admit(PacketSockStream& stream, int slot, std::string_view name) {
    netSession().AuthSocketGroup.Add(stream);
    stream.slot = slot;
    stream.deathHook = [slot] {
        netAbove().playerLeft(slot);
        netForgetPlayer(slot);
    };
    SockAddress address = stream.address();
    address.SetPort(netStreamPort);
    netAbove().playerJoined(stream, name.substr(0, netLongestPlayerName), address);
}

// Whatever the kicked player does from now on, his slot is no longer his.
void dismiss(PacketSockStream& stream) {
    NetSession& session = netSession();
    const bool wasPlaying = session.PlayerSocketGroup.Contains(stream);
    session.AuthSocketGroup.Remove(stream);
    session.IncomingSocketGroup.Remove(stream);
    session.PlayerSocketGroup.Remove(stream);
    const int slot = std::exchange(stream.slot, noSlot);
    stream.Finish();
    if (wasPlaying) return netOnLinkClosed(slot);
    if (netGameActive()) netAbove().playerLeft(slot);  // a latecomer, still in the lobby
    netForgetPlayer(slot);
}

}  // namespace

bool netConnectToHost(const SockAddress& address) {
    NetSession& session = netSession();
    if (session.hostConnection && session.hostConnection->state() == SockState::connecting)
        return true;
    DropHostConnection();
    auto& stream = session.Create<PacketSockStream>(session.protocol);
    session.hostConnection = &stream;
    stream.packetHandler = netConnectionPhaseHandler;
    stream.deathHook = [] {
        DropHostConnection();
        netOnHostLostInLobby();
    };
    if (stream.ConnectNonBlocking(address) == SockResult::ok) return true;
    DropHostConnection();
    return false;
}

bool netConnectToHostByName(std::string_view host, uint16_t port) {
    SockAddress address{.ipPort = port};
    return address.Parse(host) && netConnectToHost(address);
}

bool netHasHostConnection() { return static_cast<bool>(netSession().hostConnection); }

void DropHostConnection() {
    NetSession& session = netSession();
    if (session.hostConnection) session.hostConnection->FailQuietly();
    session.hostConnection.reset();
    session.joinPending = false;
}

void netOnHostLostInLobby() {
    if (!netAbove().inGameLobby()) return;
    if (!netHasLeft(hostSlot)) return failJoin("Connection to host lost");
    netAbove().hostLeftLobby();
    netLeaveSession();
}

void netSendJoinRequest(std::string_view playerName, std::string_view password) {
    Packet request(NetMessage::joinRequest);
    netSendToHost(request.WriteString(playerName).WriteString(password).WriteString(netVersion));
    netSession().joinPending = netHasHostConnection();
}

void netOnJoinRequest(PacketSockStream& stream, Packet& packet) {
    const NetSession& session = netSession();
    const std::string name = packet.ReadString(), password = packet.ReadString();
    const std::string version = packet.ReadString();
    if (session.AuthSocketGroup.Contains(stream)) return;
    const int slot = lowestOpenSlot();
    const JoinAnswer answer{.passwordOk = password == session.password,
                            .slotFree = slot != noSlot,
                            .accepting = takesPlayers(),
                            .versionOk = version == netVersion};
    Packet reply(NetMessage::joinAnswer);
    reply.WriteString(session.gameName).WriteBool(answer.passwordOk).WriteBool(answer.slotFree);
    reply.WriteBool(answer.accepting).WriteShort(slot).WriteBool(answer.versionOk);
    netSendOn(stream, reply);
    if (answer.accepted()) admit(stream, slot, name);
}

void netOnJoinAnswer(PacketSockStream& stream, Packet& packet) {
    NetSession& session = netSession();
    const std::string gameName = packet.ReadString();
    JoinAnswer answer;
    answer.passwordOk = packet.ReadBool();
    answer.slotFree = packet.ReadBool();
    answer.accepting = packet.ReadBool();
    const int slot = packet.ReadShort();
    answer.versionOk = packet.ReadBool();
    const bool sensible = answer.accepted() ? slotIsValid(slot) && slot != hostSlot
                                            : slotIsValid(slot) || slot == noSlot;
    if (!session.joinPending || !sensible) return;

    session.joinPending = false;
    session.gameName = gameName.substr(0, netLongestGameName);
    if (answer.accepted()) {
        netState().ownSlot = slot;
        stream.slot = hostSlot;
    }
    const Ref<PacketSockStream> asked(&stream);
    if (netAbove().joinAnswered(answer) == JoinResult::refused && session.hostConnection == asked)
        DropHostConnection();
}

bool netKickSlot(int slot) {
    if (!netIsHost() || !slotIsValid(slot)) return false;
    NetSession& session = netSession();
    const std::string name = playerSlot(slot).playerName;
    netAbove().notice(textFormat(langTranslate("Kicking slot #%u '%s'"), slot + 1, name.c_str()));

    const Packet kick = Packet(NetMessage::kick).WriteInt(slot);
    const auto& told =
        netAbove().inGameLobby() ? session.AuthSocketGroup : session.PlayerSocketGroup;
    netSendToGroup(told, kick);
    PacketSockStream* stream = netFindSocketForSlot(slot);
    if (!stream) {
        netAbove().notice(
            textFormat(langTranslate("No socket for slot #%u '%s'"), slot, name.c_str()));
        return false;
    }
    if (!told.Contains(*stream)) netSendOn(*stream, kick);
    dismiss(*stream);
    return true;
}

void netOnKick(int slot) {
    if (!slotIsValid(slot)) return;
    if (slot != netGetOwnSlot()) {
        netAbove().notice(
            textFormat(langTranslate("Host has kicked '%s'"), playerSlot(slot).playerName.c_str()));
        netRemoveSocketsOfSlot(slot);
    } else if (netAbove().inGameLobby()) {
        failJoin("We were kicked by the host");
    } else {
        netAbove().notice(langTranslate("Host has kicked us!"));
    }
}

void netSendBye() {
    const Packet bye(NetMessage::bye);
    if (netIsHost()) return netSendToIncoming(bye);
    netPhase() < NetPhase::linked ? netSendToHost(bye) : netSendToAllPlayers(bye);
}

void netSendByeAndLeave() {
    netSendBye();
    netLeaveSession();
}
