#include "game/ship/messagequeue.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/ship/systems/resource.h"
#include "game/sound/soundlib.h"

#include <utility>

namespace {

constexpr int rowPriorities[] = {65536, 90, 25, 5,  90, 0,  90, 90, 90,
                                 90,    20, 15, 10, 1,  90, 90, 90, 90};
constexpr int otherRowPriority = 100, shipOwnOffset = 100;
constexpr uint32_t longestWaitMs = 1000;

MissionState<std::list<QueuedMessage>> queue;

}  // namespace

int shipGetMessagePriority(int row) {
    return row >= 0 && row < std::ssize(rowPriorities) ? rowPriorities[row] : otherRowPriority;
}

void shipQueueMessage(Resource* resource, int row, std::string_view text,
                      std::string_view soundFile) {
    QueuedMessage& message = queue->emplace_back();
    message.resource = resource;
    message.row = row;
    message.priority =
        shipGetMessagePriority(row) + (resource ? resource->priority : shipOwnOffset);
    message.dueTime = static_cast<int>(static_cast<uint32_t>(clockGetGameTimeMs()) + longestWaitMs);
    message.text = text;
    message.soundFile = soundFile;
}

std::list<QueuedMessage>& shipMessageQueue() { return *queue; }

void shipClearMessageQueue() {
    // A sound that is deleted may call back, and look at the queue.
    for (const QueuedMessage& message : std::exchange(*queue, {}))
        if (message.sound) soundDelete(message.sound.get());
}
