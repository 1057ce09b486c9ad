#include "game/zrnet/lobby/room.h"

#include "base/state.h"
#include "base/text.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/joining.h"
#include "game/zrnet/link/links.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/scenarios.h"
#include "game/zrnet/lobby/screens/screens.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/slots.h"

#include <algorithm>
#include <optional>

namespace {

struct Room {
    bool locked = false;  // the own slot's flag may be overwritten by an older record
    // What this player chose last, for the next game.
    bool isNew = false;                        // it has not been offered in this room yet
    std::optional<GameSettings> lastSettings;  // as a host
    std::optional<PlayerSlot> lastShip;
    std::string lastClass;
};
ProgramState<Room> room;

void lobbySendSlotRecord(int slot) {
    if (netIsHost()) netSendToAuthorized(slotRecordPacket(slot, playerSlot(slot)));
}

void lobbySendPlayerSettings() {
    PlayerSlot record = playerSlot(netGetOwnSlot());
    record.locked = room->locked;
    netSendToHost(playerSettingsPacket(record));
}

Packet settingsPacket() {
    Packet packet(NetMessage::gameSettings);
    gameSettingsWrite(gameSettings(), packet);
    return packet;
}

// The host tells everybody of the slot, and of each whose escort follows from it.
void publish(int changed) {
    for (int slot = 0; slot < slotCount; ++slot) {
        const int leader = playerSlot(slot).escortOf;
        slotRepairEscort(slot);
        if (slot == changed || playerSlot(slot).escortOf != leader) lobbySendSlotRecord(slot);
    }
    lobbyRefreshRoom();
    lobbyShipScreenRefresh();
}

// Under new settings. Tells whether the slot has changed.
bool keepShipIfAllowed(int slot, const std::string& className) {
    const GameSettings& settings = gameSettings();
    PlayerSlot& record = playerSlot(slot);
    const auto allowed = [&](int index) {
        return index < shipListCount(settings, record.race) &&
               shipListName(settings, record.race, index) == className &&
               !gameSettingsExceedsMax(settings, shipListCost(settings, record.race, index));
    };
    if (allowed(record.shipIndex)) {
        if (!gameSettingsExceedsMax(settings, selectionCost(record))) return false;
    } else {
        int index = 0;
        while (index < shipListCount(settings, record.race) && !allowed(index)) ++index;
        allowed(index) ? slotSetShipIndex(slot, index) : void(slotChooseShip(slot));
    }
    slotResetSelection(slot);
    return true;
}

void keepForNextGame() {
    const PlayerSlot& own = playerSlot(netGetOwnSlot());
    room->lastShip = own;
    room->lastClass = slotShipClassName(own);
}

// When the new game's settings are there, and allow it.
void takeLastShip() {
    if (!std::exchange(room->isNew, false) || !room->lastShip) return;
    const int slot = netGetOwnSlot();
    PlayerSlot record = playerSlot(slot);
    record.race = room->lastShip->race;
    record.shipIndex = room->lastShip->shipIndex;
    record.selection = room->lastShip->selection;
    if (record.selection.shipName == room->lastShip->playerName)
        record.selection.shipName = record.playerName;
    if (slotShipClassName(record) != room->lastClass ||
        gameSettingsExceedsMax(gameSettings(), selectionCost(record)))
        return;
    playerSlot(slot) = record;
    lobbySlotChanged(slot);
}

bool takesOneMore() {
    const ScenarioData* const scenario = netScenarioSelected(gameSettings());
    return !scenario || scenario->CanLockGame();
}

void tellLatecomers() {
    if (!netIsHost() || !netGameActive()) return;
    const char* const news = takesOneMore() ? "The game is on. LOCK SETTINGS leads into it."
                                            : "The game is on, but has no seat for you yet.";
    lobbyTellRoom(playerSlot(hostSlot).playerName, langTranslate(news));
}

// Null: he is gone.
PacketSockStream* unlock(int slot) {
    playerSlot(slot).locked = false;
    PacketSockStream* const stream = netSession().AuthSocketGroup.FindBySlot(slot);
    if (!stream) return nullptr;
    netSendOn(*stream, Packet(NetMessage::unlockAll));
    lobbySendAllSlots(*stream);
    return stream;
}

void refuseSeat(int slot) {
    PacketSockStream* const stream = unlock(slot);
    // In the running game the scenario's own words reach him.
    if (stream && !netGameActive())
        lobbyTellGuest(*stream, langTranslate("Somebody else was quicker: there is no seat left."));
}

bool allHaveLocked() {
    for (int slot = hostSlot + 1; slot < slotCount; ++slot)
        if (playerSlot(slot).human() && !playerSlot(slot).locked) return false;
    return true;
}

}  // namespace

// --- On the host

void lobbySeatPlayer(int slot, std::string_view name, const SockAddress& address) {
    slotClear(slot);
    PlayerSlot& record = playerSlot(slot);
    record.team = slotFreeTeam(slot);
    record.type = SlotType::human;
    record.playerName = record.selection.shipName = name;
    record.address = address;
    publish(slot);
}

void lobbyAdmitPlayer(PacketSockStream& stream, std::string_view name, const SockAddress& address) {
    lobbySeatPlayer(stream.slot, name, address);
    lobbySendAllSlots(stream);
    netSendOn(stream, settingsPacket());
    tellLatecomers();
}

void lobbySendAllSlots(PacketSockStream& stream) {
    for (int slot = 0; slot < slotCount; ++slot)
        netSendOn(stream, slotRecordPacket(slot, playerSlot(slot)));
}

void lobbyApplyPlayerSettings(int slot, const PlayerSlot& record) {
    if (!slotIsValid(slot) || !playerSlot(slot).human()) return;
    const bool hadSeat = playerSlot(slot).locked;
    if (hadSeat && netGameActive()) return;  // he is on his way into the game, and keeps it
    // Two may lock for the last seat before they hear of each other.
    if (record.locked && !hadSeat && !takesOneMore()) return refuseSeat(slot);
    playerSlot(slot) = record;
    publish(slot);
}

void lobbyNextSlotType(int slot) {
    if (!netIsHost() || slot == hostSlot) return;
    switch (playerSlot(slot).type) {
        case SlotType::closed:
            playerSlot(slot).team = slotFreeTeam(0);
            slotSetTypeAndClearName(slot, SlotType::computer);
            break;
        case SlotType::computer:
            slotSetTypeAndClearName(slot, SlotType::open);
            break;
        case SlotType::human:
            netKickSlot(slot);
            slotClear(slot);
            [[fallthrough]];
        case SlotType::open:
            slotSetTypeAndClearName(slot, SlotType::closed);
    }
    publish(slot);
}

void lobbyConfirmSettings() {
    if (!netIsHost()) return;
    std::array<std::string, slotCount> classes;
    for (int slot = 0; slot < slotCount; ++slot)
        classes[size_t(slot)] = slotShipClassName(playerSlot(slot));
    const bool otherScenario =
        netScenarioSelected(gameSettings()) != netScenarioSelected(gameSettingsEdit());

    gameSettings() = gameSettingsEdit();
    room->lastSettings = gameSettings();
    netSendToAuthorized(settingsPacket());
    for (int slot = 0; slot < slotCount; ++slot) {
        const bool changed = keepShipIfAllowed(slot, classes[size_t(slot)]);
        if (otherScenario) slotResetSelection(slot);
        if (!changed && !otherScenario) continue;
        unlock(slot);  // what he had agreed to is gone, and his lock may still be on its way
        lobbySendSlotRecord(slot);
    }
    takeLastShip();
}

void lobbyStartGame() {
    if (!allHaveLocked()) {
        lobbyAddChatLine(langTranslate("Not all players have locked their settings."));
        takesOneMore();  // who finds no seat can't lock his, and the scenario tells that
        return;
    }
    const ScenarioData* scenario = netScenarioSelected(gameSettings());
    if (!scenario)
        return lobbyAddChatLine(langTranslate("Cannot start game in this configuration."));
    if (!scenario->CanStartGame()) return;
    keepForNextGame();
    // From here on all have to agree on who flies which ship.
    for (int slot = 0; slot < slotCount; ++slot) lobbySendSlotRecord(slot);
    netSendStartLinking();
}

// --- On a client

// Escorts are not repaired here: a newcomer gets an escort's record before that of its leader.
void lobbyApplySlotRecord(int slot, const PlayerSlot& record) {
    if (!slotIsValid(slot)) return;
    playerSlot(slot) = record;
    lobbyRefreshRoom();
    lobbyShipScreenRefresh();
}

void lobbyReceiveSettings(Packet& packet) {
    if (netIsHost() || !gameSettingsRead(gameSettings(), packet)) return;
    netScenarioSelectAsHost(gameSettings());
    gameSettingsEdit() = gameSettings();
    lobbyLoadScenarioData();
    gameSettings() = gameSettingsEdit();
    if (lobbyScreen() == LobbyScreen::ship) lobbySetScreen(LobbyScreen::room);
    takeLastShip();
    lobbyRefreshRoom();
}

void lobbyLockSettings() {
    const ScenarioData* scenario = netScenarioSelected(gameSettings());
    if (!scenario)
        return lobbyAddChatLine(textFormat(langTranslate("You can't play: \"%s\" is missing here."),
                                           gameSettings().startScript.c_str()));
    if (room->locked || !scenario->CanLockGame()) return;
    room->locked = playerSlot(netGetOwnSlot()).locked = true;
    keepForNextGame();
    lobbySendPlayerSettings();
    lobbyRefreshRoom();
}

void lobbyUnlockAll() {
    room->locked = false;
    for (PlayerSlot& record : netSession().slots)
        if (record.human()) record.locked = false;
    lobbyRefreshRoom();
}

// --- On both

void lobbyResetRoom() {
    if (netIsHost() && room->lastSettings && netScenarioSelected(*room->lastSettings)) {
        gameSettingsEdit() = *room->lastSettings;
        lobbyLoadScenarioData();
    } else {
        lobbyLoadScenario();
    }
    gameSettings() = gameSettingsEdit();
    slotsResetAll();
    room->locked = false;
    room->isNew = true;
}

bool lobbyMayChange(int slot) {
    const PlayerSlot& record = playerSlot(slot);
    return !room->locked && record.used() &&
           (slot == netGetOwnSlot() || (netIsHost() && record.type == SlotType::computer));
}

void lobbySlotChanged(int slot) {
    if (!netIsHost()) lobbySendPlayerSettings();
    publish(slot);
}

void lobbyClearSlot(int slot) {
    if (!slotIsValid(slot)) return;
    const bool hadSeat = playerSlot(slot).locked;
    slotResetToOpen(slot);
    publish(slot);
    if (hadSeat) tellLatecomers();
}
