// What ships' systems have said and the player hasn't heard yet. The list update plays the entries,
// and drops those that have waited too long.
#pragma once

#include "base/ref.h"
#include "game/names.h"

#include <list>
#include <string>
#include <string_view>

struct QueuedMessage {
    Ref<Resource> resource;  // that speaks, if any
    int row = 0;
    int priority = 0;  // the lowest plays first
    int dueTime = 0;   // game milliseconds after which it is no longer news
    std::string text, soundFile;
};

int shipGetMessagePriority(int row);
void shipQueueMessage(Resource* resource, int row, std::string_view text,
                      std::string_view soundFile);
std::list<QueuedMessage>& shipMessageQueue();  // oldest first
bool shipMessageIsQueued(const Resource* resource, int row);
void shipClearMessageQueue();
// Once a frame: plays the most urgent entry, unless a message as urgent is being heard.
void shipMessageQueueUpdate();
