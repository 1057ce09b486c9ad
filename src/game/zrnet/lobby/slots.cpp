#include "game/zrnet/lobby/slots.h"

#include "game/ship/record.h"
#include "game/text/langstring.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/lobby/selection.h"

#include <algorithm>

namespace {

template <class Test>
bool anySlot(Test test) {
    return std::ranges::any_of(netSession().slots, test);
}

// Of the race, or -1.
int firstAffordableShip(int race) {
    const GameSettings& settings = gameSettings();
    for (int index = 0; index < shipListCount(settings, race); ++index)
        if (!gameSettingsExceedsMax(settings, shipListCost(settings, race, index))) return index;
    return -1;
}

}  // namespace

const char* raceName(int race) {
    constexpr const char* names[slotRaceCount] = {"Varkesh", "Allumbrine", "Nolvari",    "Dask",
                                                  "Crysand", "Morivanth",  "Non-Aligned"};
    return race >= 0 && race < slotRaceCount ? langTranslate(names[race]) : "";
}

std::string slotShipClassName(const PlayerSlot& record) {
    return shipListName(gameSettings(), record.race, record.shipIndex);
}

int slotOfShip(const Ship* ship) {
    if (!ship || ship->netId == 0) return noSlot;
    for (int slot = 0; slot < slotCount; ++slot)
        if (playerSlot(slot).shipNetId == ship->netId) return slot;
    return noSlot;
}

// --- Teams and escorts

bool slotIsControlledHere(int slot) {
    const PlayerSlot& record = playerSlot(slot);
    if (record.type != SlotType::computer) return record.human() && slot == netGetOwnSlot();
    return slotEscortValid(slot) ? record.escortOf == netGetOwnSlot() : netIsHost();
}

bool slotHasHumanTeammate(int slot) {
    const PlayerSlot& record = playerSlot(slot);
    return record.type == SlotType::computer && anySlot([&](const PlayerSlot& other) {
               return other.human() && other.team == record.team;
           });
}

bool slotEscortValid(int slot) {
    const PlayerSlot& record = playerSlot(slot);
    if (!slotIsValid(record.escortOf)) return false;
    const PlayerSlot& leader = playerSlot(record.escortOf);
    return leader.human() && leader.team == record.team;
}

void slotNextEscort(int slot) {
    if (!slotHasHumanTeammate(slot)) return;
    int& leader = playerSlot(slot).escortOf;
    do leader = (leader + 1) % slotCount;
    while (!slotEscortValid(slot));
}

void slotRepairEscort(int slot) {
    if (slotHasHumanTeammate(slot) && slotEscortValid(slot)) return;
    const bool hadLeader = std::exchange(playerSlot(slot).escortOf, noSlot) != noSlot;
    // A ship that the host flies already doesn't go to a latecomer, who would make a second one.
    if (hadLeader || !netGameActive()) slotNextEscort(slot);
}

void slotNextTeam(int slot) {
    int& team = playerSlot(slot).team;
    team = (team + 1) % slotTeamCount;
}

int slotFreeTeam(int first) {
    for (int i = 0; i < slotTeamCount; ++i) {
        const int team = (first + i) % slotTeamCount;
        if (!anySlot([&](const PlayerSlot& one) { return one.used() && one.team == team; }))
            return team;
    }
    return first;
}

// --- Ships

void slotResetSelection(int slot) {
    PlayerSlot& record = playerSlot(slot);
    selectionReset(record.selection);
    selectionSetClass(record.selection, slotShipClassName(record));
}

bool slotChooseShip(int slot, int previousRace) {
    PlayerSlot& record = playerSlot(slot);
    const std::pair before(previousRace == -1 ? record.race : previousRace, record.shipIndex);
    if (record.race >= slotRaceCount) record.race = 0;
    record.shipIndex = 0;
    for (int tried = 0; tried < slotRaceCount; ++tried) {
        const int race = (record.race + tried) % slotRaceCount, index = firstAffordableShip(race);
        if (index < 0) continue;
        record.race = race;
        record.shipIndex = index;
        break;
    }
    if (before == std::pair(record.race, record.shipIndex)) return false;
    slotResetSelection(slot);
    return true;
}

void slotNextRace(int slot) { slotChooseShip(slot, playerSlot(slot).race++); }

void slotSetShipIndex(int slot, int index) {
    PlayerSlot& record = playerSlot(slot);
    if (index == record.shipIndex) return;
    record.shipIndex = index < shipListCount(gameSettings(), record.race) ? index : 0;
    slotResetSelection(slot);
}

// --- Emptying

void slotSetTypeAndClearName(int slot, SlotType type) {
    PlayerSlot& record = playerSlot(slot);
    record.type = type;
    if (record.human()) return;
    record.playerName.clear();
    record.selection.shipName.clear();
}

void slotResetToOpen(int slot) {
    PlayerSlot& record = playerSlot(slot);
    PlayerSlot open;
    open.type = SlotType::open;
    open.team = slot;
    open.playerName = open.selection.shipName = record.playerName;
    open.strings = std::move(record.strings);
    record = std::move(open);
    slotResetSelection(slot);
    slotChooseShip(slot);
}

void slotClear(int slot) {
    playerSlot(slot) = {};
    slotResetToOpen(slot);
}

void slotsResetAll() {
    for (int slot = 0; slot < slotCount; ++slot) slotClear(slot);
}

bool slotSetString(int slot, int index, std::string_view text, bool localOnly) {
    text = text.substr(0, Packet::longestString);
    std::string& kept = playerSlot(slot).strings.at(size_t(index));
    if (kept == text) return false;
    kept = text;
    if (!localOnly)
        netSendToAllPlayers(
            Packet(NetMessage::slotString).WriteShort(slot).WriteShort(index).WriteString(kept));
    return true;
}
