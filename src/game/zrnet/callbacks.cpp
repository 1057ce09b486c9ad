#include "game/zrnet/callbacks.h"

#include "base/state.h"
#include "game/script/calls.h"
#include "game/script/schedule.h"
#include "game/zrnet/link/sending.h"
#include "game/zrnet/link/session.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <set>

namespace {

constexpr int mostPendingOfAPeer = 1024;

struct Callback {
    int id, sourceSlot;
    uint32_t sendTime, dueTime;
    std::string text;
    uint64_t serial = 0;
};

struct Callbacks {
    std::map<int, ProcRef> handlers;
    std::list<Callback> pending;  // by due time, then by arrival
    uint64_t nextSerial = 0;
    std::array<ProcRef, 4> events;
    std::set<std::pair<int, int>> unheardLosses;  // links that broke while the mission was loading
};
ProgramState<Callbacks> callbacks;

int shortId(int id) { return static_cast<int16_t>(id); }

// The clock wraps.
int32_t since(uint32_t time, uint32_t earlier) { return static_cast<int32_t>(time - earlier); }

void netCallbackQueueAdd(Callback added) {
    added.serial = callbacks->nextSerial++;
    const auto later = std::ranges::find_if(callbacks->pending, [&](const Callback& other) {
        return since(other.dueTime, added.dueTime) > 0;
    });
    callbacks->pending.insert(later, std::move(added));
}

std::optional<Callback> takeDue(uint32_t now, uint64_t serialLimit) {
    auto& pending = callbacks->pending;
    // Peers may send any time, and half the clock's round apart times have no order.
    for (auto at = pending.begin(); at != pending.end(); ++at) {
        if (since(at->dueTime, now) > 0 || at->serial >= serialLimit) continue;
        Callback due = std::move(*at);
        pending.erase(at);
        return due;
    }
    return {};
}

void call(ProcRef handler, std::initializer_list<ScriptArg> arguments) {
    if (handler) interpretCallProcedure(handler.program(), handler.procedure(), arguments);
}

ProcRef& handlerOf(NetEvent event) { return callbacks->events[static_cast<size_t>(event)]; }

void tell(NetEvent event, std::initializer_list<ScriptArg> arguments) {
    call(handlerOf(event), arguments);
}

void tellUnheardLosses() {
    if (!handlerOf(NetEvent::disconnect)) return;
    for (const auto& [slot, other] : std::exchange(callbacks->unheardLosses, {}))
        tell(NetEvent::disconnect, {slot, other});
}

}  // namespace

void netCallbackSend(int destination, int id, float delaySeconds, std::string_view text) {
    const int own = netGetOwnSlot();
    const uint32_t now = netGetTime();
    const double delay = std::isnan(delaySeconds) ? 0 : std::clamp(delaySeconds * 1e3, -2e9, 2e9);
    const uint32_t due = now + static_cast<uint32_t>(static_cast<int32_t>(delay));
    text = text.substr(0, Packet::longestString);

    if (destination == netCallbackEverybody || destination == own)
        netCallbackQueueAdd({shortId(id), own, now, due, std::string(text)});
    Packet packet(NetMessage::scriptCall);
    packet.WriteShort(id).WriteShort(own).WriteInt(now).WriteInt(due).WriteString(text);
    if (destination == netCallbackEverybody)
        netSendToAllPlayers(packet);
    else
        netSendToSlot(destination, packet);
}

void netCallbackBind(int id, ProcRef handler) { callbacks->handlers[shortId(id)] = handler; }

void netCallbackCancel(int id) {
    callbacks->pending.remove_if([id](const Callback& one) { return one.id == shortId(id); });
}

void netCallbackUnbind(int id) {
    callbacks->handlers.erase(shortId(id));
    netCallbackCancel(id);
}

void netCallbackReceive(int fromSlot, Packet& packet) {
    const int id = packet.ReadShort();
    packet.ReadShort();
    const auto sent = static_cast<uint32_t>(packet.ReadInt());
    const auto due = static_cast<uint32_t>(packet.ReadInt());
    std::string text = packet.ReadString();
    if (!slotIsValid(fromSlot) || packet.ReadFailed()) return;
    if (std::ranges::count(callbacks->pending, fromSlot, &Callback::sourceSlot) <
        mostPendingOfAPeer)
        netCallbackQueueAdd({id, fromSlot, sent, due, std::move(text)});
}

// What the procedures queue waits for the next run, or one that calls itself would never end. While
// no script runs, all wait: called now, they would be done only when the player leaves the menu.
void netCallbackRunDue() {
    if (!interpretIsEnabled()) return;
    tellUnheardLosses();
    const uint32_t now = netGetTime();
    const uint64_t serialLimit = callbacks->nextSerial;
    const auto seconds = [now](uint32_t time) {
        return static_cast<float>(since(time, now)) / 1000;
    };
    while (const std::optional<Callback> due = takeDue(now, serialLimit)) {
        const auto bound = callbacks->handlers.find(due->id);
        if (bound == callbacks->handlers.end()) continue;
        call(bound->second, {due->id, due->sourceSlot, seconds(due->sendTime),
                             seconds(due->dueTime), std::string_view(due->text)});
    }
}

void netCallbackClearAll() {
    callbacks->handlers.clear();
    callbacks->pending.clear();
    callbacks->unheardLosses.clear();
}

void netCallbackReset() {
    netCallbackClearAll();
    callbacks->events = {};
}

void netSetEventHandler(NetEvent event, ProcRef handler) { handlerOf(event) = handler; }

void netCallShipDisconnect(int slot, int other) {
    // Before the game the session sees to a loss itself.
    if (!handlerOf(NetEvent::disconnect) && netPhase() == NetPhase::playing)
        callbacks->unheardLosses.emplace(slot, other);
    tell(NetEvent::disconnect, {slot, other});
}

void netCallLateJoin(int slot) { tell(NetEvent::lateJoin, {slot}); }

void netCallSwitchShip(int oldSlot, int oldShipId, int newSlot, int newShipId) {
    tell(NetEvent::switchShip, {oldSlot, oldShipId, newSlot, newShipId});
}

void netCallTakeOverShip(int takerId, int takenId) { tell(NetEvent::takeOver, {takerId, takenId}); }
