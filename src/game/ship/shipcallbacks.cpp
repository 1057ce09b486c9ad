#include "game/ship/shipcallbacks.h"

#include "base/state.h"
#include "platform/process.h"

#include <algorithm>
#include <array>
#include <string>

namespace {

template <class Callback>
struct Slots {
    const char* name;
    std::array<Callback, 32> slots{};

    bool holds(Callback callback) const { return std::ranges::count(slots, callback) > 0; }

    void add(Callback callback) {
        const auto free = std::ranges::find(slots, nullptr);
        if (free == slots.end()) {
            Process::get().errorBox(std::string("Couldn't add ") + name + " function", "Error");
            Process::get().exit(1);
        }
        *free = callback;
    }

    void remove(Callback callback) {
        const auto slot = std::ranges::find(slots, callback);
        if (slot != slots.end()) *slot = nullptr;
    }

    void call(auto... arguments) const {
        for (const Callback callback : slots)
            if (callback) callback(arguments...);
    }
};

struct Listeners {
    Slots<ShipCallback> deleted{"shipDeleteCallback"}, died{"shipDiedCallback"};
    Slots<ShipDisableCallback> disabled{"shipDisableCallback"};
    Slots<ShipBoardedCallback> boarded{"shipBoardedCallback"};
    Slots<ShipDamageCallback> damaged{"shipDamageCallback"};
    bool collisions = true, playerInvulnerable = false;
};
ProgramState<Listeners> state;

}  // namespace

void shipAddDeleteCallback(ShipCallback callback) { state->deleted.add(callback); }
void shipRemoveDeleteCallback(ShipCallback callback) { state->deleted.remove(callback); }
void shipCallDeleteCallbacks(Ship* ship) { state->deleted.call(ship); }

void shipAddDiedCallback(ShipCallback callback) { state->died.add(callback); }
void shipRemoveDiedCallback(ShipCallback callback) { state->died.remove(callback); }
void shipCallDiedCallbacks(Ship* ship) { state->died.call(ship); }

void shipAddDisableCallback(ShipDisableCallback callback) { state->disabled.add(callback); }
void shipRemoveDisableCallback(ShipDisableCallback callback) { state->disabled.remove(callback); }
void shipCallDisableCallbacks(Ship* ship, int value) { state->disabled.call(ship, value); }

void shipAddBoardedCallback(ShipBoardedCallback callback) { state->boarded.add(callback); }
void shipRemoveBoardedCallback(ShipBoardedCallback callback) { state->boarded.remove(callback); }
void shipCallBoardedCallbacks(Ship* ship, Ship* boarder, int value) {
    state->boarded.call(ship, boarder, value);
}

void shipAddDamageCallback(ShipDamageCallback callback) {
    if (!state->damaged.holds(callback)) state->damaged.add(callback);
}
void shipRemoveDamageCallback(ShipDamageCallback callback) { state->damaged.remove(callback); }
void shipCallDamageCallbacks(Ship* ship, DamageKind kind, float amount, Ship* source) {
    state->damaged.call(ship, kind, amount, source);
}

bool shipCollisionsEnabled() { return state->collisions; }
void shipCollisionsOn() { state->collisions = true; }
void shipCollisionsOff() { state->collisions = false; }

bool& shipPlayerInvulnerable() { return state->playerInvulnerable; }
