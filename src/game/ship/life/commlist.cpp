#include "game/ship/life/commlist.h"

#include "game/core/debug.h"
#include "game/ship/handles.h"
#include "game/ship/ship.h"
#include "game/world/objects.h"

namespace {

bool operator==(const CommEntry& a, const CommEntry& b) {
    return a.ship == b.ship && a.object == b.object;
}

CommList* needList(const Ship* ship) {
    if (!ship) return nullptr;
    if (!ship->comm) {
        debugPrint("Ship %s doesn't have communications\n", ship->name.c_str());
        return nullptr;
    }
    if (!ship->comm->commList) ship->comm->commList = std::make_shared<CommList>();
    return ship->comm->commList.get();
}

void add(Ship* ship, const CommEntry& entry) {
    CommList* const list = needList(ship);
    if (!list || (!entry.ship && !entry.object)) return;
    for (const CommEntry& other : list->entries)
        if (other == entry) return;
    list->entries.push_back(entry);
    list->modified = true;
}

// Entries whose target has gone meanwhile go too.
void remove(Ship* ship, auto isIt) {
    CommList* const list = shipGetCommList(ship);
    if (!list) return;
    const auto goes = [&](const CommEntry& entry) {
        return isIt(entry) || (!entry.ship && !entry.object);
    };
    if (std::erase_if(list->entries, goes) == 0) return;
    list->modified = true;
    if (list->entries.empty() || goes(list->selection)) list->selection = {};
}

}  // namespace

CommList* shipGetCommList(const Ship* ship) {
    return ship && ship->comm ? ship->comm->commList.get() : nullptr;
}

void addCommEntry(Ship* ship, Ship* target) { add(ship, {target, nullptr}); }
void addCommEntry(Ship* ship, WorldObject* target) { add(ship, {nullptr, target}); }

void shipRemoveCommEntry(Ship* ship, const Ship* target) {
    remove(ship, [target](const CommEntry& entry) { return target && entry.ship == target; });
}

void shipRemoveCommEntry(Ship* ship, const WorldObject* target) {
    remove(ship, [target](const CommEntry& entry) { return target && entry.object == target; });
}

void shipSetCommSelection(Ship* ship, const CommEntry& target) {
    if (CommList* const list = needList(ship)) list->selection = target;
}

uint32_t shipGetCommSelectionHandle(const Ship* ship) {
    const CommList* const list = shipGetCommList(ship);
    if (!list) return 0;
    if (const Ship* selected = list->selection.ship.get()) return interpretGetHandle(selected);
    const WorldObject* const object = list->selection.object.get();
    return object ? interpretGetHandle(object) : 0;
}
