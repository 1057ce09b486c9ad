#include "game/ship/messagequeue.h"

#include "base/state.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/core/paths.h"
#include "game/ship/systems/resource.h"
#include "game/sound/voiceclip.h"

#include <algorithm>
#include <optional>

namespace {

constexpr int rowPriorities[] = {65536, 90, 25, 5,  90, 0,  90, 90, 90,
                                 90,    20, 15, 10, 1,  90, 90, 90, 90};
constexpr int otherRowPriority = 100, shipOwnOffset = 100;
constexpr uint32_t longestWaitMs = 1000;
constexpr unsigned voiceMode = 5, voiceFormat = 8;

MissionState<std::list<QueuedMessage>> queue;

struct Playing {
    std::optional<int> priority;  // of the message that is being heard
};
MissionState<Playing> playing;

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

bool shipMessageIsQueued(const Resource* resource, int row) {
    return std::ranges::any_of(*queue, [&](const QueuedMessage& queued) {
        return queued.resource == resource && queued.row == row;
    });
}

void shipClearMessageQueue() { queue->clear(); }

void shipMessageQueueUpdate() {
    const auto now = static_cast<uint32_t>(clockGetGameTimeMs());
    std::erase_if(*queue, [now](const QueuedMessage& queued) {
        return static_cast<int32_t>(static_cast<uint32_t>(queued.dueTime) - now) < 0;
    });
    const auto best = std::ranges::min_element(*queue, {}, &QueuedMessage::priority);
    if (best == queue->end() || (playing->priority && best->priority >= *playing->priority)) return;
    const QueuedMessage message = std::move(*best);
    queue->erase(best);
    bridge().historyAddText(message.text);
    if (message.soundFile.empty()) return;
    // The clip that this one interrupts ends inside the call.
    if (voicePlay(mainResolvePathText(message.soundFile), nullptr, voiceMode, voiceFormat,
                  message.priority, [] { playing->priority.reset(); }))
        playing->priority = message.priority;
}
