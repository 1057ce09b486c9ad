// The record of a seat in a network game, and its forms on the wire. The session holds the twelve.
#pragma once

#include "game/zrnet/link/packet.h"

#include <array>
#include <string>

constexpr int slotCount = 12, slotStringCount = 32, slotRaceCount = 7, slotTeamCount = 12;
constexpr bool slotIsValid(int slot) { return slot >= 0 && slot < slotCount; }

// How a player has fitted out his ship. The pairs are crew and marines.
struct ShipSelection {
    static constexpr float leastExperience = 1.0f, mostExperience = 1.5f;

    std::string shipName = "None";
    std::array<int, 2> counts{};
    std::array<float, 2> experience{leastExperience, leastExperience};
    std::array<bool, 6> eliteOfficers{};
};

enum class SlotType { closed, open, computer, human };

struct PlayerSlot {
    std::string playerName;
    bool locked = false;
    SlotType type = SlotType::closed;
    int race = 0;
    int shipIndex = 0;
    int team = 0;
    int escortOf = -1;  // a computer player's human, who also drives it
    SockAddress address;
    int shipNetId = 0;
    bool shipHeld = false;
    bool routed = false;  // other clients reach him through the host
    ShipSelection selection;
    std::array<std::string, slotStringCount> strings;  // the scripts' own

    bool human() const { return type == SlotType::human; }
    bool used() const { return human() || type == SlotType::computer; }
    bool hostRouted() const { return human() && routed; }
};

// The readers change only what travels, and clamp it to what a slot can hold.
Packet slotRecordPacket(int slot, const PlayerSlot& record);  // from the host
void slotRecordRead(PlayerSlot& record, Packet& packet);      // what follows the slot's number
Packet playerSettingsPacket(const PlayerSlot& record);        // to the host
void playerSettingsRead(PlayerSlot& record, Packet& packet);
