#include "game/ship/life/objectives.h"

#include "base/text.h"
#include "game/core/bridge.h"
#include "game/ship/ship.h"

#include <utility>
#include <vector>

namespace {

Objective* find(const Ship* ship, std::string_view name) {
    if (!ship || !ship->objectives) return nullptr;
    for (Objective& objective : ship->objectives->items)
        if (textEqualNoCase(objective.name, name)) return &objective;
    return nullptr;
}

bool set(Ship* ship, std::string_view name, int16_t Objective::*field, int value) {
    Objective* const objective = find(ship, name);
    if (!objective) return false;
    objective->*field = static_cast<int16_t>(value);
    ship->objectives->dirty = true;
    return true;
}

}  // namespace

bool shipObjectiveAdd(Ship* ship, std::string_view name, std::string_view text, int visible) {
    if (!ship) return false;
    if (!ship->objectives) ship->objectives = std::make_shared<ObjectiveList>();
    Objective* objective = find(ship, name);
    if (!objective) {
        objective = &ship->objectives->items.emplace_back();
        objective->name = name;
    }
    *objective = {.name = objective->name,
                  .text = std::string(text),
                  .displayText = bridge().hudTruncateText(text),
                  .visible = static_cast<int16_t>(visible)};
    ship->objectives->dirty = true;
    return true;
}

bool shipObjectiveDelete(Ship* ship, std::string_view name) {
    const Objective* const objective = find(ship, name);
    if (!objective) return false;
    std::vector<Objective>& items = ship->objectives->items;
    items.erase(items.begin() + (objective - items.data()));
    ship->objectives->dirty = true;
    return true;
}

bool shipObjectiveSetState(Ship* ship, std::string_view name, int state) {
    return set(ship, name, &Objective::state, state);
}

bool shipObjectiveSetLevel(Ship* ship, std::string_view name, int level) {
    return set(ship, name, &Objective::level, level);
}

bool shipObjectiveSetVisible(Ship* ship, std::string_view name, int visible) {
    return set(ship, name, &Objective::visible, visible);
}

bool shipObjectivesClear(Ship* ship) {
    return ship && std::exchange(ship->objectives, nullptr) != nullptr;
}
