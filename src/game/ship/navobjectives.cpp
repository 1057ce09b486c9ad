#include "game/ship/navobjectives.h"

#include "base/text.h"
#include "game/ship/record.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"

struct NavObjectiveList {
    std::vector<NavObjective> objectives;  // oldest first
};

namespace {

using Listed = std::vector<const NavObjective*>;

NavObjective* findByName(const Ship* ship, std::string_view name) {
    if (!ship || !ship->navObjectives) return nullptr;
    for (NavObjective& objective : ship->navObjectives->objectives)
        if (textEqualNoCase(objective.name, name)) return &objective;
    return nullptr;
}

bool isSystem(const NavObjective& objective) { return objective.kind == NavObjectiveKind::system; }

bool isInThisSystem(const NavObjective& objective) {
    if (isSystem(objective)) return false;
    const std::optional<Location> location = spaceGetPositionByName(objective.positionName);
    return location && spaceIsCurrentLocation(*location);
}

Listed activeOnes(const Ship* ship, bool (*fits)(const NavObjective&)) {
    Listed listed;
    if (!ship || !ship->navObjectives) return listed;
    for (const NavObjective& objective : ship->navObjectives->objectives)
        if (objective.active && fits(objective)) listed.push_back(&objective);
    return listed;
}

std::vector<std::string> namesOf(const Listed& listed) {
    std::vector<std::string> names;
    for (const NavObjective* objective : listed) names.push_back(objective->displayName);
    return names;
}

const NavObjective* entryOf(const Listed& listed, int index) {
    const auto place = static_cast<size_t>(index);
    return place < listed.size() ? listed[place] : nullptr;
}

}  // namespace

bool navAddObjective(Ship* ship, std::string_view name, std::string_view positionName,
                     std::string_view displayName, NavObjectiveKind kind, const Vector& point) {
    if (!ship || findByName(ship, name)) return false;
    if (!ship->navObjectives) ship->navObjectives = std::make_shared<NavObjectiveList>();
    ship->navObjectives->objectives.push_back({.name = std::string(name),
                                               .positionName = std::string(positionName),
                                               .displayName = std::string(displayName),
                                               .kind = kind,
                                               .point = point});
    return true;
}

bool navSetObjectiveValue(Ship* ship, std::string_view name, int active) {
    NavObjective* const objective = findByName(ship, name);
    if (objective) objective->active = active;
    return objective != nullptr;
}

void navFreeObjectives(Ship* ship) {
    if (ship) ship->navObjectives.reset();
}

std::vector<std::string> navListSystemObjectives(const Ship* ship) {
    return namesOf(activeOnes(ship, isSystem));
}

std::vector<std::string> navListInSystemObjectives(const Ship* ship) {
    return namesOf(activeOnes(ship, isInThisSystem));
}

const NavObjective* navGetSystemObjective(const Ship* ship, int index) {
    return entryOf(activeOnes(ship, isSystem), index);
}

const NavObjective* navGetInSystemObjective(const Ship* ship, int index) {
    return entryOf(activeOnes(ship, isInThisSystem), index);
}
