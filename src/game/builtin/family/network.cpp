// Network games: their settings and slots, whose a ship is, and calls between their scripts.
#include "base/state.h"
#include "base/text.h"
#include "game/builtin/table.h"
#include "game/resource/crew.h"
#include "game/ship/handles.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/lobby/cmdline.h"
#include "game/zrnet/lobby/room.h"
#include "game/zrnet/lobby/roomchat.h"
#include "game/zrnet/lobby/selection.h"
#include "game/zrnet/lobby/slots.h"
#include "game/zrnet/sync/ownership.h"
#include "game/zrnet/sync/wire.h"

#include <algorithm>

namespace {

struct Costs {
    std::array<std::array<int, 2>, 2> experience{
        {{1, 1}, {1, 1}}};  // kept; the lobby has its own rule
};
ProgramState<Costs> costs;

// An int, or the error "Invalid arg 2 to setNetCallbackHandler".
int intTo(const Arguments& arguments, int number, const char* builtin = nullptr) {
    if (!builtin) builtin = arguments.builtin();
    return arguments.integer(number, textFormat("Invalid arg %d to %s", number, builtin).c_str());
}
Ship* shipTo(const Arguments& arguments, int number) {
    return interpretGetEntryObject(static_cast<uint32_t>(intTo(arguments, number)));
}

std::string onlyLine(const Arguments& arguments) {
    return arguments.text(1, textFormat("%s:  invalid arg 1", arguments.builtin()).c_str());
}

bool isIndexOf(const auto& table, int index) { return index >= 0 && index < std::ssize(table); }

// --- The game and its settings ------------------------------------------------------------------

template <auto query>
void answer(const Arguments& arguments) {
    arguments.give(query());
}

template <auto field>
void setting(const Arguments& arguments) {
    arguments.give(static_cast<int>(gameSettings().*field));
}

template <SlotType type>
int countSlots() {
    return static_cast<int>(std::ranges::count(netSession().slots, type, &PlayerSlot::type));
}

int maxSlots() { return slotCount; }
std::string_view gameName() { return netSession().gameName; }
bool isLateJoiner() { return netSession().lateJoiner; }

// --- Slots --------------------------------------------------------------------------------------

// Null when the first argument is no slot.
PlayerSlot* slotAt(const Arguments& arguments) {
    const int slot = arguments.integer(1, "invalid arg 1");
    return slotIsValid(slot) ? &playerSlot(slot) : nullptr;
}

template <auto read>
void slotNumber(const Arguments& arguments) {
    if (PlayerSlot* record = slotAt(arguments))
        arguments.give(static_cast<int>(std::invoke(read, *record)));
}

template <auto read>
void slotText(const Arguments& arguments) {
    PlayerSlot* const record = slotAt(arguments);
    arguments.give(record ? std::string(std::invoke(read, *record)) : std::string());
}

template <size_t kind>
int peopleOf(const PlayerSlot& record) {
    return record.selection.counts[kind];
}
std::string shipNameOf(const PlayerSlot& record) { return record.selection.shipName; }
std::string shipClassOf(const PlayerSlot& record) {
    return record.shipIndex < shipListCount(gameSettings(), record.race) ? slotShipClassName(record)
                                                                         : "";
}

template <size_t kind>
void slotExperience(const Arguments& arguments) {
    const PlayerSlot* const record = slotAt(arguments);
    arguments.give(record ? record->selection.experience[kind] : 0.f);
}

void slotOfficer(const Arguments& arguments) {
    const int officer = arguments.integer(2, "invalid arg 2");
    const PlayerSlot* const record = slotAt(arguments);
    if (record && isIndexOf(record->selection.eliteOfficers, officer))
        arguments.give(record->selection.eliteOfficers[static_cast<size_t>(officer)]);
}

void playerIdFromSlot(const Arguments& arguments) {
    arguments.give(arguments.integer(1, "invalid arg 1"));
}

void isSlotLocal(const Arguments& arguments) {
    if (slotAt(arguments)) arguments.give(slotIsControlledHere(arguments.payload(1)));
}

void getSlotString(const Arguments& arguments) {
    const int index = arguments.integer(2, "invalid arg 2");
    const PlayerSlot* const record = slotAt(arguments);
    const bool there = record && isIndexOf(record->strings, index);
    arguments.give(there ? record->strings[static_cast<size_t>(index)] : std::string());
}

void setSlotString(const Arguments& arguments) {
    const std::string text = arguments.text(3, "invalid arg 3").substr(0, Packet::longestString);
    const int index = arguments.integer(2, "invalid arg 2");
    const PlayerSlot* const record = slotAt(arguments);
    if (record && isIndexOf(record->strings, index))
        slotSetString(arguments.payload(1), index, text, false);
}

void setSlotInfo(const Arguments& arguments) {
    const bool held = intTo(arguments, 3) != 0;
    const Ship* const ship = shipTo(arguments, 2);
    const int slot = intTo(arguments, 1);
    if (!ship || !slotIsValid(slot)) return;
    playerSlot(slot).shipNetId = ship->netId;
    playerSlot(slot).shipHeld = held;
    arguments.give(1);
}

void sendSlotInfo(const Arguments& arguments) {
    const int slot = intTo(arguments, 1, "op_msSetSlotInfo");
    netSendSlotInfo(slot);
    arguments.give(slotIsValid(slot));
}

void removePlayer(const Arguments& arguments) {
    if (!slotAt(arguments)) return;
    lobbyClearSlot(arguments.payload(1));
    netRemoveSocketsOfSlot(arguments.payload(1));
}

// A fighter goes with its carrier, so the carriers come first.
void abandonShips(const Arguments& arguments) {
    constexpr int fighterBits = 0x00FF0000;
    const int slot = intTo(arguments, 1);
    if (slot == hostSlot || !slotIsValid(slot) || !playerSlot(slot).human() || !netIsHost()) return;
    for (const bool fightersToo : {false, true})
        for (Ship& ship : ships())
            if (shipGetOwnerSlot(&ship) == slot && (fightersToo || !(ship.netId & fighterBits)))
                netTakeOverShip(&ship);
}

// --- Ships --------------------------------------------------------------------------------------

int slotShipId(const Arguments& arguments) {
    const int slot = intTo(arguments, 1);
    return slotIsValid(slot) ? playerSlot(slot).shipNetId : 0;
}

void shipFromNetId(const Arguments& arguments) {
    arguments.give(interpretGetLiveShipHandle(shipFindById(intTo(arguments, 1))));
}
void shipFromSlot(const Arguments& arguments) {
    arguments.give(interpretGetLiveShipHandle(shipFindById(slotShipId(arguments))));
}
void netIdFromSlot(const Arguments& arguments) { arguments.give(slotShipId(arguments)); }
void netIdFromShip(const Arguments& arguments) { arguments.give(netIdOf(shipTo(arguments, 1))); }
void playerIdFromShip(const Arguments& arguments) {
    arguments.give(netIdOwnerSlot(netIdOf(shipTo(arguments, 1))));
}

void isShipLocal(const Arguments& arguments) {
    const int id = netIdOf(arguments.ship(1, "Invalid arg 1"));
    arguments.give(id == 0 || netIdOwnerSlot(id) == netGetOwnSlot());
}

void switchPlayerShip(const Arguments& arguments) {
    Ship* const next = arguments.ship(2, "Invalid arg 2");
    shipAssignPlayer(arguments.ship(1, "Invalid arg 1"), next);
}

void setLegendaryOfficer(const Arguments& arguments) {
    using enum Officer;
    constexpr Officer officers[] = {engineering, weapons, helm,           science, security,
                                    medical,     captain, communications, library};
    const bool on = arguments.integer(3, "invalid arg 3") != 0;
    const int index = arguments.integer(2, "invalid arg 2");
    Ship* const ship = arguments.ship(1, "Invalid arg 1");
    if (!ship || !isIndexOf(officers, index)) return;
    ship->Legendary.set(officers[index], on);
    if (on) shipRechargeAll(ship);
    arguments.give(1);
}

void setLifeForms(const Arguments& arguments) {
    const int count = arguments.integer(3, "invalid arg 3");
    const auto kind = ShipPeople{arguments.integer(2, "invalid arg 2")};
    const Ship* const ship = arguments.ship(1, "Invalid arg 1");
    if (!ship || (kind != ShipPeople::crew && kind != ShipPeople::marines)) return;
    PeopleGroup* const group = kind == ShipPeople::crew ? ship->crew.get() : shipGetMarines(ship);
    if (group) PeopleSetQuantity(group, PeopleKind::healthy, count);
    arguments.give(group != nullptr);
}

// --- What a scenario offers ---------------------------------------------------------------------

void addShipToScenario(const Arguments& arguments) {
    ShipListEntry entry;
    if (arguments.count() == 3)
        entry.cost = arguments.integer(3, "addShipToScenario: invalid arg 3 cost");
    entry.className = arguments.text(2, "addShipToScenario: invalid arg 2 ship name");
    const int race = arguments.integer(1, "addShipToScenario: invalid arg 1 race");
    arguments.give(shipClassFindIndex(entry.className) >= 0 &&
                   shipListAdd(gameSettingsEdit(), race, entry));
}

void setOfficerCost(const Arguments& arguments) {
    const int cost = arguments.integer(2, "Invalid arg 2");
    const int officer = arguments.integer(1, "Invalid arg 1");
    if (isIndexOf(eliteOfficerCosts(), officer))
        eliteOfficerCosts()[static_cast<size_t>(officer)] = cost;
}

void setExperienceCost(const Arguments& arguments) {
    const int second = arguments.integer(3, "Invalid arg 3");
    const int first = arguments.integer(2, "Invalid arg 2");
    const int index = arguments.integer(1, "Invalid arg 1");
    if (isIndexOf(costs->experience, index))
        costs->experience[static_cast<size_t>(index)] = {first, second};
}

// --- Chat, callbacks and events -----------------------------------------------------------------

void postChat(const Arguments& arguments) { chatLogAdd(onlyLine(arguments)); }
void postPregameChat(const Arguments& arguments) {
    const std::string line = onlyLine(arguments);
    // While the game is on, the room has only latecomers.
    if (netIsHost() && netGameActive())
        lobbyTellRoom(playerSlot(hostSlot).playerName, line);
    else
        lobbyAddChatLine(line);
}
void outputDebugString(const Arguments& arguments) { onlyLine(arguments); }

void sendCallback(const Arguments& arguments) {
    const std::string text = arguments.text(4, "netCallback:  invalid arg 4");
    const float delay = arguments.fraction(3);
    const int id = arguments.integer(2, "netCallback:  invalid arg 2");
    netCallbackSend(arguments.integer(1, "netCallback:  invalid arg 1"), id, delay, text);
}

void bindCallback(const Arguments& arguments) {
    const ProcRef handler(arguments.program(), intTo(arguments, 2));
    netCallbackBind(intTo(arguments, 1), handler);
}
void cancelCallback(const Arguments& arguments) { netCallbackCancel(intTo(arguments, 1)); }
void unbindCallback(const Arguments& arguments) { netCallbackUnbind(intTo(arguments, 1)); }

template <NetEvent event>
void bindEvent(const Arguments& arguments) {
    netSetEventHandler(event, {arguments.program(), intTo(arguments, 1)});
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x81C8, "addShipToScenario", 2, result, addShipToScenario,
     "(race, class) offers it in the lobby for 100 points; 0 when there is no such class"},
    {0x81C9, "isHost", 0, result, answer<netIsHost>, "() 1 on the host's machine"},
    {0x81CA, "getMySlot", 0, result, answer<netGetOwnSlot>,
     "() this player's slot; the host has 0"},
    {0x81CB, "getVictoryCondition", 0, result, setting<&GameSettings::victoryCondition>,
     "() 0 the kill goal, 1 the time limit"},
    {0x81CC, "getGameType", 0, result, setting<&GameSettings::gameType>,
     "() 1 when latecomers may join"},
    {0x81CD, "getTimeLimit", 0, result, setting<&GameSettings::timeLimit>, "() in minutes"},
    {0x81CE, "getBasesRepair", 0, result, setting<&GameSettings::basesRepair>,
     "() 1 when bases repair"},
    {0x81CF, "getDifficulty", 0, result, setting<&GameSettings::difficulty>,
     "() of the computer players, 0 to 5"},
    {0x81D0, "getKillGoal", 0, result, setting<&GameSettings::kills>, "() how many kills win"},
    {0x81D1, "getTeamsSharePoints", 0, result, setting<&GameSettings::teamsSharePoints>,
     "() 1 when a team's ships count together against the point limit"},
    {0x81D2, "getMaxShipPointValue", 0, result, setting<&GameSettings::maxShipPointValue>,
     "() the point limit, or -1"},
    {0x81D3, "getMaxSlots", 0, result, answer<maxSlots>, "() 12"},
    {0x81D4, "getNumHumanPlayers", 0, result, answer<countSlots<SlotType::human>>,
     "() how many slots have a human"},
    {0x81D5, "getNumComputerPlayers", 0, result, answer<countSlots<SlotType::computer>>,
     "() how many have a computer player"},
    {0x81D6, "getSlotPlayerName", 1, result, slotText<&PlayerSlot::playerName>,
     "(slot) empty for a computer player"},
    {0x81D7, "getSlotRace", 1, result, slotNumber<&PlayerSlot::race>, "(slot) 0 to 6"},
    {0x81D8, "getSlotShipIndex", 1, result, slotNumber<&PlayerSlot::shipIndex>,
     "(slot) its class's place among those of its race"},
    {0x81D9, "getPlayerIdFromSlot", 1, result, playerIdFromSlot, "(slot) the same number"},
    {0x81DA, "getSlotTeam", 1, result, slotNumber<&PlayerSlot::team>, "(slot) 0 to 11"},
    {0x81DB, "getSlotEscortOf", 1, result, slotNumber<&PlayerSlot::escortOf>,
     "(slot) the human whom a computer player escorts, or -1"},
    {0x81DC, "isSlotLocal", 1, result, isSlotLocal, "(slot) 1 when this machine has to fly it"},
    {0x81DD, "getSlotShipClass", 1, result, slotText<shipClassOf>,
     "(slot) the class that was chosen; empty when the scenario lacks it"},
    {0x81DE, "getSlotType", 1, result, slotNumber<&PlayerSlot::type>,
     "(slot) 0 closed, 1 open, 2 computer, 3 human"},
    {0x81DF, "getGameName", 0, result, answer<gameName>, "() as the host has named it"},
    {0x81E0, "op_msSetSlotInfo", 3, result, setSlotInfo,
     "(slot, ship, held) makes it the slot's ship, on this machine"},
    {0x81E1, "op_msSendSlotInfo", 1, result, sendSlotInfo, "(slot) tells that to the others"},
    {0x81E2, "netCallback", 4, none, sendCallback,
     "(slot or 65535 for all, id, seconds, text) runs the id's handler there after that time"},
    {0x81E3, "setNetCallbackHandler", 2, none, bindCallback,
     "(id, procedure) it gets id, sender, seconds from now to the sending and to the due time, and "
     "text"},
    {0x81E4, "clearNetCallback", 1, none, cancelCallback, "(id) drops those that wait here"},
    {0x81E5, "clearNetCallbackHandler", 1, none, unbindCallback, "(id) and forgets the handler"},
    {0x81E6, "shipdisconnecthandler", 1, none, bindEvent<NetEvent::disconnect>,
     "(procedure) it gets the two slots of a broken link: (0, slot) when a player is gone, (slot, "
     "0) when the host is"},
    {0x81E7, "postChatMessage", 1, none, postChat, "(text) a line in this machine's chat log"},
    {0x81E8, "latejoinhandler", 1, none, bindEvent<NetEvent::lateJoin>,
     "(procedure) it gets the slot of each latecomer, before his script runs"},
    {0x81E9, "getShipFromNetId", 1, result, shipFromNetId, "(id) the ship, or 0"},
    {0x81EA, "getNetIdFromShip", 1, result, netIdFromShip,
     "(ship) the number by which all machines know it, until it changes hands"},
    {0x81EB, "getPlayerIdFromShip", 1, result, playerIdFromShip,
     "(ship) the slot whose machine flies it"},
    {0x81EC, "outputDebugString", 1, none, outputDebugString, "(text) does nothing"},
    {0x81EE, "op_abandonShipsForSlot", 1, none, abandonShips,
     "(slot) the host takes over the ships of a player who has left"},
    {0x81EF, "getNetIdFromSlot", 1, result, netIdFromSlot, "(slot) the id of its ship, or 0"},
    {0x81F0, "getShipFromSlot", 1, result, shipFromSlot, "(slot) its ship, or 0"},
    {0x81FF, "addShipToScenario", 3, result, addShipToScenario,
     "(race, class, cost) the same for so many points"},
    {0x8200, "getSlotCrew", 1, result, slotNumber<peopleOf<selectionCrew>>,
     "(slot) how many were chosen in the lobby"},
    {0x8201, "getSlotCrewExperience", 1, result, slotExperience<selectionCrew>, "(slot) 1 to 1.5"},
    {0x8202, "getSlotMarines", 1, result, slotNumber<peopleOf<selectionMarines>>,
     "(slot) how many were chosen"},
    {0x8203, "getSlotMarinesExperience", 1, result, slotExperience<selectionMarines>,
     "(slot) 1 to 1.5"},
    {0x8204, "getSlotEliteOfficer", 2, result, slotOfficer,
     "(slot, officer 0 to 5) 1 when he was bought"},
    {0x8205, "getSlotPointCost", 1, result, slotNumber<selectionCost>,
     "(slot) what its ship and its people cost"},
    {0x8206, "getSlotPoints", 1, result, slotNumber<selectionCost>, "(slot) the same"},
    {0x8207, "shipSetLegendaryOfficer", 3, result, setLegendaryOfficer,
     "(ship, officer, on) 0 engineering, 1 weapons, 2 helm, 3 science, 4 security, 5 medical, 6 "
     "captain, 7 communications, 8 library"},
    {0x8208, "shipSetLifeForms", 3, result, setLifeForms,
     "(ship, 0 crew or 1 marines, count) so many are healthy"},
    {0x8209, "getSlotShipName", 1, result, slotText<shipNameOf>,
     "(slot) the name that was chosen for its ship"},
    {0x820A, "setSwitchShipHandler", 1, none, bindEvent<NetEvent::switchShip>,
     "(procedure) when another player changes ships it gets the old slot and id, then the new"},
    {0x8212, "switchPlayerShip", 2, none, switchPlayerShip,
     "(old ship, new ship) the player changes over, and this machine takes the new one"},
    {0x8221, "isShipLocal", 1, result, isShipLocal, "(ship) 0 when another machine flies it"},
    {0x8222, "setEliteOfficerCost", 2, none, setOfficerCost,
     "(officer 0 to 5, points) his price in the lobby"},
    {0x8223, "setExperienceCost", 3, none, setExperienceCost,
     "(0 or 1, two numbers) is kept, and changes nothing"},
    {0x822F, "getSlotString", 2, result, getSlotString, "(slot, 0 to 31) one of the slot's texts"},
    {0x8230, "setSlotString", 3, none, setSlotString,
     "(slot, 0 to 31, text) sets it on all machines; latecomers get it too"},
    {0x8237, "removePlayerFromSlot", 1, none, removePlayer,
     "(slot) opens it, and closes its connections"},
    {0x8244, "getNetTime", 0, result, answer<netGetTime>,
     "() milliseconds, the same on all machines"},
    {0x8245, "isLateJoiner", 0, result, answer<isLateJoiner>,
     "() 1 when this player came into a running game"},
    {0x8246, "setTakeOverShiphandler", 1, none, bindEvent<NetEvent::takeOver>,
     "(procedure) when own marines take another machine's ship it gets the ids of their home and "
     "of that ship"},
    {0x8249, "postPregameChatMessage", 1, none, postPregameChat,
     "(text) a line in this machine's lobby chat; in a running game the host's goes to who waits "
     "there"},
    {0x824A, "isCommandLineStart", 0, result, answer<netCmdLineStart>,
     "() 1 when the program was started for a network game"},
};

}  // namespace

std::span<const BuiltinRow> networkBuiltins() { return rows; }
