// What a ship's systems say to the player. Scripts fill the tables: for one system of one ship, or
// by a system's name for all other ships. An event is a row, and one of its messages is picked.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>
#include <vector>

// From 18 up, a row means something else for each kind of system.
enum MessageRowId : int {
    M_DEFAULT_NOTON = 1,
    M_DEFAULT_REPAIRED = 2,
    M_DEFAULT_DAMAGED = 3,
    M_DEFAULT_DESTROYED = 5,
    M_DEFAULT_ONLINE = 6,
    M_DEFAULT_ACTIVATE = 8,
    M_LIFE_OFFLINE = 18,
    M_PROBE_EMPTY = 18,
    M_TRACTOR_STUPID = 21,
    M_TRACTOR_NO_TARGET = 24,
    M_TRANSPORT_SHIELDS_UP = 18,
    M_TRANSPORT_TARGET_SHIELDS_UP = 19,
    M_TRANSPORT_NO_TARGET = 20,
    M_TRANSPORT_OUT_OF_RANGE = 21,
    M_TRANSPORT_BEAM_TOO_WEAK = 22,
    M_TRANSPORT_INVALID_TARGET = 23,
    M_TRANSPORT_UNBOARDABLE = 24,
};
constexpr int messageRowLimit = 4096;

struct MessageRecord {
    std::string speaker;
    std::string text;   // or the name of a strings table
    int index = -1;     // of the entry in that table; negative for a plain text
    std::string voice;  // its file's base name
};
std::string messageRecordText(const MessageRecord& record);
void messageRecordQueue(const MessageRecord& record, Resource* system, int row);

struct MessageTable {
    std::vector<std::vector<MessageRecord>> rows;
};

// Without a ship: the default table of that name. Made when missing; null when the ship has no
// such system. "Phasers" and "Photons" stand for its first two weapon groups.
MessageTable* shipGetMessageTable(Ship* ship, std::string_view system);
// Both append to the row. False when there is no such system or row.
bool shipSetMessage(Ship* ship, std::string_view system, int row, std::string_view speaker,
                    std::string_view text, std::string_view voice);
bool shipSetMessageIndexed(Ship* ship, std::string_view system, int row, std::string_view speaker,
                           std::string_view stringsTable, int index, std::string_view voice);
bool shipFlushMessages(Ship* ship);  // the tables of its top-level systems
void shipFreeDefaultMessages();      // at the mission's end

// Only the player's ship, friendly ships and the player's target are heard. The system may be null.
void shipSayMessage(const MessageTable* table, Ship* ship, Resource* system, int row);
// From the nearest table at or above the system; other ships fall back on the default tables.
void resourceSayMessage(Resource* resource, int row);
// The system that speaks for this one: the nearest with a table, or else the topmost.
Resource* resourceGetSpeaker(Resource* resource);
