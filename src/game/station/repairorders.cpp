#include "game/station/repairorders.h"

#include "game/ship/record.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/repair.h"
#include "game/text/langstring.h"

#include <algorithm>
#include <climits>

namespace {

// In equal parts. The smallest go first, so that the others make up for what they can't give.
void takeFrom(std::vector<Resource*> sections, double excess) {
    std::ranges::sort(sections, {}, &Resource::repairPriority);
    for (auto left = double(sections.size()); Resource * section : sections) {
        const double given = std::min(excess / left--, double{section->repairPriority});
        resourceSetRepairPriority(section, section->repairPriority - given);
        excess -= given;
    }
}

std::string countOf(double count, const char* unit) {
    return std::to_string(int(count)) + ' ' + langTranslate(unit);
}

}  // namespace

void damageSetRepairShare(Resource* section, float share) {
    resourceSetRepairPriority(section, share);
    std::vector<Resource*> others;
    double total = 0;
    for (Resource* other : damageRepairSections(section->ship)) {
        total += other->repairPriority;
        if (other != section && !other->has(ResourceFlag::repairLock)) others.push_back(other);
    }
    if (total > 1) return takeFrom(others, total - 1);
    for (Resource* other : others)
        resourceSetRepairPriority(other,
                                  other->repairPriority + (1 - total) / double(others.size()));
}

double damageUnlockedShare(const Ship* ship) {
    double left = 1;
    for (const Resource* section : damageRepairSections(ship))
        if (section->has(ResourceFlag::repairLock)) left -= section->repairPriority;
    return left;
}

std::string damageRepairTimeText(const Resource* section, double factor) {
    const float efficiency = section->efficiency;
    if (efficiency < 1 && efficiency >= section->maxEfficiency) return langTranslate("MAX");
    const Ship& ship = *section->ship;
    const double shares = resourceSumRepairPriority(ship.resources);
    const double work = double{section->repairPriority} * resourceGetOutput(ship.damageControl) *
                        ship.repairSpeedFactor * factor;
    const int rounds = section->parent ? 2 : 1;  // a bank is mended with its group, too
    const double perSecond = shares > 0 ? resourceRepairGain(section) * work * rounds / shares : 0;
    return damageFormatRepairTime(perSecond > 0 && efficiency > 0 ? (1 - efficiency) / perSecond
                                                                  : 0);
}

std::string damageFormatRepairTime(double seconds) {
    const double minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
    if (!(seconds > 0 && days < INT_MAX)) return "---";
    if (seconds < 1) return "< " + countOf(1, "sec");
    if (seconds < 2) return countOf(1, "sec");
    if (seconds < 120) return countOf(seconds, "secs");
    if (minutes < 120) return countOf(minutes, "mins");
    return hours < 48 ? countOf(hours, "hours") : countOf(days, "days");
}
