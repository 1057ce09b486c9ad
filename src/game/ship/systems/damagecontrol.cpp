#include "game/ship/systems/damagecontrol.h"

#include "base/text.h"
#include "game/ai/motion/queries.h"
#include "game/core/clock.h"
#include "game/core/netstate.h"
#include "game/ship/ship.h"
#include "game/text/langstring.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

enum Band : size_t { whole, minor, heavy, critical, extensive, destroyed };

LangString bandNames[] = {"MINOR", "HEAVY", "CRITICAL", "EXTENSIVE", "DESTROYED"};

Band bandOf(float efficiency) {
    if (efficiency >= 1) return whole;
    if (efficiency >= 0.75f) return minor;
    if (efficiency >= 0.35f) return heavy;
    if (efficiency >= 0.15f) return critical;
    return efficiency > 0 ? extensive : destroyed;
}

bool isBase(const Ship& ship) {
    return textLower(ship.displayName).find("base") != std::string::npos;
}

}  // namespace

std::vector<Resource*> damageRepairSections(const Ship* ship) {
    std::vector<Resource*> sections;
    if (!ship) return sections;
    for (Resource* system : {ship->hull, ship->warp, ship->impulse, ship->auxiliary, ship->security,
                             ship->transporter, ship->medical, ship->lifeSupport, ship->sensors,
                             ship->tractorBeam, ship->cloak, ship->shields})
        if (system) sections.push_back(system);
    const auto& groups = ship->weaponSystems;
    for (const Resource* group : {groups[0], groups[1], groups[2], groups[4]}) {
        if (!group) continue;
        const size_t banks = std::min<size_t>(group->children.size(), weaponArcCount);
        for (const auto& bank : std::span(group->children).first(banks))
            if (!bank->has(ResourceFlag::damageArea)) sections.push_back(bank.get());
    }
    return sections;
}

void damageInitRepairSections(Ship* ship) {
    const std::vector<Resource*> sections = damageRepairSections(ship);
    for (Resource* section : sections)
        resourceSetRepairPriority(section, 1.0 / static_cast<double>(sections.size()));
}

void damageRestoreRepairSections(Ship* ship) {
    if (shipIsAIFlown(ship)) return;
    const std::vector<Resource*> sections = damageRepairSections(ship);
    if (std::ranges::all_of(sections, [](const auto* each) { return each->repairPriority <= 0; }))
        damageInitRepairSections(ship);
}

double damageBaseRepairFactor(const Ship* ship) {
    constexpr float dockRange = 5000;
    if (!netGameActive() || !netBasesRepair() || !ship->object || isBase(*ship)) return 1;
    for (const Ship& other : ships()) {
        if (other.raceLetter != ship->raceLetter || !other.object || !isBase(other)) continue;
        if (other.location == ship->location &&
            vectorDistance(other.object->position, ship->object->position) <= dockRange)
            return 4;
    }
    return 1;
}

std::string damageLevelText(float efficiency) {
    const Band band = bandOf(efficiency);
    return band == whole ? "---" : bandNames[band - minor].Get();
}

DamageColor damageLevelColor(float efficiency) {
    constexpr DamageColor colors[] = {{0, 0.7f, 0}, {0, 1, 0}, {1, 1, 0},
                                      {1, 0, 0},    {1, 0, 0}, {0.7f, 0.7f, 0.7f}};
    const Band band = bandOf(efficiency);
    if (band != critical) return colors[band];
    const double tenth = std::fmod(std::floor(clockGetRealTime() * 10), 10);
    return {.red = static_cast<float>(0.1 * (10 - tenth))};
}

float damageAverageChildren(const Resource* resource) {
    if (!resource) return 0;
    float sum = 0, count = 0;
    for (const auto& child : resource->children) {
        if (child->has(ResourceFlag::damageArea)) continue;
        sum += child->efficiency;
        ++count;
    }
    return count > 0 ? sum / count : 0;
}

SplitClock damageSplitClock(double seconds) {
    constexpr double longest = 1e15;  // a script's deadline may be any; the weeks fit into an int
    if (!(seconds < longest)) seconds = longest;
    const auto take = [&seconds](double unit) {
        const double count = std::trunc(seconds / unit);
        seconds -= count * unit;
        return static_cast<int>(count);
    };
    return {take(604800), take(86400), take(3600), take(60), take(1)};
}
