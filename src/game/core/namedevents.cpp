#include "game/core/namedevents.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/script/interpret.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

namespace {

struct Slot {
    std::string name;
    ProcRef handler;  // empties itself when its program dies, and the slot is free again
    std::function<void(std::string_view)> native;
    bool keep = false, running = false;
    int signals = 0;  // not yet handled
    uint64_t serial = 0;

    bool used() const { return handler || native; }
};

struct NamedEvents {
    std::array<Slot, 40> slots;
    uint64_t serial = 0;
};
ProgramState<NamedEvents> events;

Slot* find(std::string_view name) {
    const auto it = std::find_if(events->slots.begin(), events->slots.end(), [name](Slot& slot) {
        return slot.used() && textEqualNoCase(slot.name, name);
    });
    return it == events->slots.end() ? nullptr : &*it;
}

bool fill(Slot filled) {
    Slot* slot = find(filled.name);
    if (!slot) {
        const auto free = std::find_if(events->slots.begin(), events->slots.end(),
                                       [](const Slot& one) { return !one.used(); });
        if (free == events->slots.end()) return false;
        slot = &*free;
    }
    filled.serial = ++events->serial;
    *slot = std::move(filled);
    return true;
}

void run(const Slot& slot) {
    if (slot.native)
        slot.native(slot.name);
    else
        slot.handler.start();
}

}  // namespace

void nevs_initonce() {}  // the table is there from program start
void nevs_free() { events->slots = {}; }

bool nevs_addEvent(std::string_view name, ProcRef handler, bool keep) {
    return fill(
        {.name = std::string(name), .handler = std::move(handler), .native = {}, .keep = keep});
}

bool nevs_addCevent(std::string_view name, std::function<void(std::string_view)> native,
                    bool keep) {
    return fill(
        {.name = std::string(name), .handler = {}, .native = std::move(native), .keep = keep});
}

bool nevs_clearevent(std::string_view name) {
    Slot* const slot = find(name);
    if (slot) *slot = {};
    return slot;
}

bool nevs_signal(std::string_view name) {
    Slot* const slot = find(name);
    if (!slot || slot->running) return false;
    ++slot->signals;
    return true;
}

bool nevs_signalArgs(std::string_view name, ScriptArg* result, std::span<const ScriptArg> args) {
    Slot* const slot = find(name);
    if (!slot || !slot->handler) return false;
    const ProcRef handler = slot->handler;
    if (!slot->keep) *slot = {};
    interpretCallProcedureResult(handler.program(), handler.procedure(), result, args);
    return true;
}

void nevs_update() {
    const uint64_t newest = events->serial;
    for (Slot& slot : events->slots) {
        if (!slot.used() || slot.running || slot.signals == 0 || slot.serial > newest) continue;
        if (!slot.keep) {
            // Its handler may take a slot of this name again.
            run(std::exchange(slot, {}));
            continue;
        }
        --slot.signals;
        slot.running = true;
        const Slot running = slot;
        run(running);
        if (slot.serial == running.serial) slot.running = false;
    }
}
