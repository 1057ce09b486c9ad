#include "game/ship/handles.h"

#include "base/state.h"
#include "engine3d/object.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/world/objects.h"

#include <unordered_map>

namespace {

struct Entry {
    Ship* ship = nullptr;  // the record of a deleted ship stays until the mission's end
    WorldObject* object = nullptr;
    bool deleted = false;
    std::array<ProcRef, shipEventCount> handlers;
};

struct Handles {
    std::vector<Entry> entries;
    std::unordered_map<const void*, uint32_t> numbers;  // index + 1
};
MissionState<Handles> table;

constexpr uint32_t numberBits = ~TAG_SHIP;

Entry* entryAt(uint32_t handle) {
    const uint32_t index = (handle & numberBits) - 1;
    return index < table->entries.size() ? &table->entries[index] : nullptr;
}
Entry* entryOf(uint32_t handle) { return handle & TAG_OBJECT ? entryAt(handle) : nullptr; }
Ship* liveShip(const Entry* entry) { return entry && !entry->deleted ? entry->ship : nullptr; }

void add(const void* thing, Ship* ship, WorldObject* object) {
    table->entries.push_back({ship, object, false, {}});
    table->numbers[thing] = static_cast<uint32_t>(table->entries.size());
}

uint32_t handleOf(const void* thing, uint32_t tag) {
    const auto found = table->numbers.find(thing);
    return found == table->numbers.end() ? 0 : found->second | tag;
}

}  // namespace

void interpretAddHandle(Ship* ship) { add(ship, ship, nullptr); }
void interpretAddHandle(WorldObject* object) { add(object, nullptr, object); }

void interpretRemoveHandle(const Ship* ship) {
    if (Entry* const entry = entryOf(handleOf(ship, TAG_SHIP))) entry->deleted = true;
}

void interpretRemoveHandle(const WorldObject* object) {
    Entry* const entry = entryOf(handleOf(object, TAG_OBJECT));
    if (!entry) return;
    entry->deleted = true;
    entry->object = nullptr;
    table->numbers.erase(object);  // the next object may get its address
}

void interpretWithdrawHandle(const Ship* ship) {
    if (Entry* const entry = entryOf(handleOf(ship, TAG_SHIP)))
        *entry = {nullptr, nullptr, true, {}};
    table->numbers.erase(ship);
}

void interpretHandlesFree() {
    for (size_t i = 0; i < table->entries.size(); ++i) {
        if (Ship* const ship = liveShip(&table->entries[i])) shipRetire(ship);
        if (WorldObject* const object = table->entries[i].object) objmgrDelete(object);
    }
    *table = {};
}

Ship* interpretGetShip(uint32_t handle) {
    return handle & TAG_SHIP ? liveShip(entryAt(handle)) : nullptr;
}
Ship* interpretGetEntryObject(uint32_t handle) { return liveShip(entryOf(handle)); }

Ship* interpretCheckHandleArg(ScriptValue value) {
    const bool isShip = value.tag == tagInt && (value.payload & TAG_SHIP) == TAG_SHIP;
    return isShip ? interpretGetShip(value.payload) : nullptr;
}

WorldObject* interpretFindObj(uint32_t handle) {
    const Entry* const entry = (handle & TAG_SHIP) == TAG_OBJECT ? entryAt(handle) : nullptr;
    return entry ? entry->object : nullptr;
}

Object3D* interpretGetHandleObject3D(uint32_t handle) {
    if ((handle & TAG_SHIP) == TAG_SHIP) {
        const Ship* const ship = interpretGetShip(handle);
        return ship ? ship->object : nullptr;
    }
    const WorldObject* const object = interpretFindObj(handle);
    return object ? object->object : nullptr;
}

std::optional<Vector> interpretGetHandlePosition(uint32_t handle) {
    const Object3D* const object = interpretGetHandleObject3D(handle);
    return object ? std::optional(object->position) : std::nullopt;
}

Ship* interpretGetShipEvenDeleted(uint32_t handle) {
    const Entry* const entry = entryOf(handle);
    return entry ? entry->ship : nullptr;
}

bool interpretHandleInRange(uint32_t handle) { return entryAt(handle) != nullptr; }

bool interpretIsShipAlive(uint32_t handle) {
    const Ship* const ship = interpretGetEntryObject(handle);
    return ship && !ship->flags2.has(ShipState2::hulk) &&
           !ship->flags.hasAny({ShipState::exploding, ShipState::destroyed, ShipState::retired});
}

bool interpretIsLiveHandle(uint32_t handle) {
    const Entry* const entry = entryOf(handle);
    return entry && !entry->deleted;
}

uint32_t interpretGetShipHandle(const Ship* ship) { return handleOf(ship, TAG_SHIP); }

uint32_t interpretGetLiveShipHandle(const Ship* ship) {
    const uint32_t handle = interpretGetShipHandle(ship);
    return interpretIsLiveHandle(handle) ? handle : 0;
}

uint32_t interpretGetObjectHandle(const WorldObject* object) {
    return handleOf(object, TAG_OBJECT);
}

void interpretSetShipEventHandler(ShipEvent event, uint32_t handle, ProcRef handler) {
    if (Entry* const entry = entryOf(handle))
        entry->handlers[static_cast<size_t>(event)] = std::move(handler);
}

ProcRef interpretGetShipEventHandler(ShipEvent event, uint32_t handle) {
    const Entry* const entry = entryOf(handle);
    return entry ? entry->handlers[static_cast<size_t>(event)] : ProcRef{};
}
