#include "game/zrnet/wiring.h"

#include "game/frontend/menu.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/findgame.h"
#include "game/zrnet/lobby/lobby.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/slots.h"
#include "game/zrnet/ping.h"
#include "game/zrnet/sync/sync.h"

namespace {

void onLobbyChat(int from, Packet& packet) {
    std::string name = packet.ReadString();
    if (netIsHost()) name = playerSlot(from).playerName;  // nobody speaks for another
    lobbyPostChat(name, packet.ReadString());
}

void onSlotRecord(int, Packet& packet) {
    const int slot = packet.ReadShort();
    if (!slotIsValid(slot)) return;
    PlayerSlot record = playerSlot(slot);
    slotRecordRead(record, packet);
    lobbyApplySlotRecord(slot, record);
}

void onPlayerSettings(int from, Packet& packet) {
    PlayerSlot record = playerSlot(from);
    playerSettingsRead(record, packet);
    lobbyApplyPlayerSettings(from, record);
}

void onSlotString(int, Packet& packet) {
    const int slot = packet.ReadShort(), index = packet.ReadShort();
    if (slotIsValid(slot) && index >= 0 && index < slotStringCount)
        slotSetString(slot, index, packet.ReadString(), true);
}

struct Handler {
    NetMessage code;
    void (*handle)(int from, Packet&);
};

// All others are about ships.
constexpr Handler handlers[] = {
    {NetMessage::lobbyChat, onLobbyChat},
    {NetMessage::slotRecord, onSlotRecord},
    {NetMessage::playerSettings, onPlayerSettings},
    {NetMessage::slotString, onSlotString},
    {NetMessage::gameSettings, [](int, Packet& packet) { lobbyReceiveSettings(packet); }},
    {NetMessage::unlockAll, [](int, Packet&) { lobbyUnlockAll(); }},
    {NetMessage::chat, chatOnMessage},
    {NetMessage::scriptCall, netCallbackReceive},
    {NetMessage::pingRequest, pingOnRequest},
    {NetMessage::pingReply, pingOnReply},
};

class GameListener : public SessionListener {
    void gameAnnounced(std::string_view name, const SockAddress& address, bool hasPassword,
                       bool open) override {
        gameListUpdate(name, address, hasPassword, open);
    }
    void protocolChanged() override { gameListClear(); }
    JoinResult joinAnswered(const JoinAnswer& answer) override { return lobbyJoinAnswer(answer); }
    bool inGameLobby() override { return lobbyInGameLobby(); }
    void connectionFailed(std::string_view reason) override { lobbyConnectFailed(reason); }
    void hostLeftLobby() override { lobbyTellHostHasLeft(); }
    void playerJoined(PacketSockStream& stream, std::string_view name,
                      const SockAddress& address) override {
        lobbyAdmitPlayer(stream, name, address);
    }
    void playerLeft(int slot) override { lobbyClearSlot(slot); }

    void linkingStarted() override { lobbyShowGameStart(); }
    void linkingFailed(std::string_view text) override { lobbyShowLinkFailure(text); }
    void gameBegins() override { feEndMenu(FeExit::networkGame); }
    void playerJoinedLate(int slot) override {
        netSendOwnShipsTo(slot);
        // While he was in the game room, he didn't hear what scripts wrote into the slots' strings.
        PacketSockStream* const stream = netSession().AuthSocketGroup.FindBySlot(slot);
        if (stream) lobbySendAllSlots(*stream);
        netCallLateJoin(slot);
    }

    void linkLost(int slot, int other) override { netCallShipDisconnect(slot, other); }
    void pathChanged(int slot) override { pingReset(slot); }
    void playerRerouted(int slot) override { netRenewShips(slot); }
    void notice(std::string_view line) override { chatLogNotice(line); }
    void gameInProgressSet(bool inProgress) override {
        chatLogFree();
        if (inProgress) return;
        netTargetLinksClear();
        netCallbackClearAll();
        gameListClear();
        pingResetAll();
    }
    void sessionLeft() override {
        pingResetAll();
        netPairEventClearAll();
    }

    void message(int slot, Packet& packet) override {
        for (const Handler& handler : handlers)
            if (handler.code == packet.GetCode()) return handler.handle(slot, packet);
        netDispatchSyncMessage(packet);
    }
};

}  // namespace

SessionListener& netGameListener() {
    static GameListener listener;
    return listener;
}
