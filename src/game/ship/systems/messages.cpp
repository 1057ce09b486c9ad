#include "game/ship/systems/messages.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ship/flight/target.h"
#include "game/ship/lifecycle.h"
#include "game/ship/messagequeue.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"
#include "game/text/stringsfile.h"

#include <algorithm>
#include <map>

namespace {

struct Messages {
    std::map<std::string, MessageTable, TextLessNoCase> defaults;  // by the system's name
    DecorRandom random;
};
MissionState<Messages> messages;

bool append(Ship* ship, std::string_view system, int row, MessageRecord record) {
    if (row < 0 || row >= messageRowLimit) return false;
    MessageTable* const table = shipGetMessageTable(ship, system);
    if (!table) return false;
    const auto place = static_cast<size_t>(row);
    if (place >= table->rows.size()) table->rows.resize(place + 1);
    table->rows[place].push_back(std::move(record));
    return true;
}

bool isHeard(const Ship* ship) {
    const Ship* player = shipGetPlayer();
    return ship == player || ship->flags.has(ShipState::friendly) ||
           (player && shipTargetShip(player) == ship);
}

// Something more urgent waits already, from a system that this one is a part of.
bool isOutranked(const Resource* system, int row) {
    if (!system) return false;
    return std::ranges::any_of(shipMessageQueue(), [&](const QueuedMessage& queued) {
        return resourceIsWithin(system->parent, queued.resource.get()) &&
               queued.priority < shipGetMessagePriority(row) + queued.resource->priority;
    });
}

}  // namespace

std::string messageRecordText(const MessageRecord& record) {
    if (record.index < 0) return record.text;
    const char* text = stringsGet(record.text, record.index);
    return text ? text : "";
}

void messageRecordQueue(const MessageRecord& record, Resource* system, int row) {
    shipQueueMessage(system, row, record.speaker + ":  " + messageRecordText(record),
                     record.voice.empty() ? "" : record.voice + ".msf");
}

MessageTable* shipGetMessageTable(Ship* ship, std::string_view system) {
    if (!ship) return &messages->defaults[std::string(system)];
    if (textEqualNoCase(system, "Phasers"))
        system = ship->weaponGroups[0].name;
    else if (textEqualNoCase(system, "Photons"))
        system = ship->weaponGroups[1].name;
    Resource* const resource = shipFindResource(ship, system);
    if (!resource) return nullptr;
    if (!resource->messageTable) resource->messageTable = std::make_shared<MessageTable>();
    return resource->messageTable.get();
}

bool shipSetMessage(Ship* ship, std::string_view system, int row, std::string_view speaker,
                    std::string_view text, std::string_view voice) {
    return shipSetMessageIndexed(ship, system, row, speaker, text, -1, voice);
}

bool shipSetMessageIndexed(Ship* ship, std::string_view system, int row, std::string_view speaker,
                           std::string_view stringsTable, int index, std::string_view voice) {
    return append(ship, system, row,
                  {std::string(speaker), std::string(stringsTable), index, std::string(voice)});
}

bool shipFlushMessages(Ship* ship) {
    if (!ship) return false;
    for (const auto& resource : ship->resources) resource->messageTable.reset();
    return true;
}

void shipFreeDefaultMessages() { messages->defaults.clear(); }

void shipSayMessage(const MessageTable* table, Ship* ship, Resource* system, int row) {
    if (shipIsLoading() || !ship || !isHeard(ship)) return;
    const auto place = static_cast<size_t>(row);
    if (!table || place >= table->rows.size() || table->rows[place].empty()) return;
    if (shipMessageIsQueued(system, row) || isOutranked(system, row)) return;
    const auto& choices = table->rows[place];
    const MessageRecord& said =
        choices[static_cast<size_t>(messages->random.next()) % choices.size()];
    messageRecordQueue(said, system, row);
}

void resourceSayMessage(Resource* resource, int row) {
    if (!resource || !shipGetPlayer()) return;
    Resource* const speaker = resourceGetSpeaker(resource);
    const MessageTable* table = speaker->messageTable.get();
    if (!table && speaker->ship != shipGetPlayer()) {
        const auto found = messages->defaults.find(resource->name);
        if (found != messages->defaults.end()) table = &found->second;
    }
    shipSayMessage(table, speaker->ship, speaker, row);
}

Resource* resourceGetSpeaker(Resource* resource) {
    while (resource->parent && !resource->messageTable) resource = resource->parent;
    return resource;
}
