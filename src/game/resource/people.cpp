#include "game/resource/people.h"

#include "base/log.h"
#include "base/random.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"

#include <algorithm>
#include <numeric>
#include <span>

namespace {

using enum PeopleKind;

bool isKind(PeopleKind kind, const char* specifierOf) {
    if (kind >= healthy && kind <= all) return true;
    logLine("Invalid %s.", specifierOf);
    return false;
}

// The one count of that kind, or all four.
template <class Group>
auto countsOf(Group& group, PeopleKind kind) {
    const std::span counts(group.count.data(), group.count.size());
    return kind == all ? counts : counts.subspan(static_cast<size_t>(kind), 1);
}

void add(int& count, int64_t amount) {
    count = static_cast<int>(std::clamp<int64_t>(count + amount, 0, mostPeople));
}

int takeFrom(int& count, int wanted) {
    const int taken = std::clamp(wanted, 0, count);
    count -= taken;
    return taken;
}

// The share of the player's crew and militia that isn't healthy.
double casualtyShare(const Ship& ship) {
    const auto count = [&ship](PeopleKind kind) {
        return PeopleGetQuantity(ship.crew.get(), kind) +
               PeopleGetQuantity(ship.militia.get(), kind);
    };
    return count(all) > 0 ? static_cast<double>(count(all) - count(healthy)) / count(all) : 0;
}

void warnOfCasualties(double before, double now) {
    if (before < 0.1 && now >= 0.1) crewReport(crewMedical, crewLine::casualties);
    if (before < 0.25 && now >= 0.25) crewReport(crewMedical, crewLine::quarterDown);
}

void hurt(PeopleGroup* group, PeopleKind to, int count) {
    damageStatsAddCasualties(to, PeopleTransfer(group, healthy, to, count));
}

}  // namespace

std::unique_ptr<PeopleGroup> PeopleCreate() { return std::make_unique<PeopleGroup>(); }

void PeopleSetQuantity(PeopleGroup* group, PeopleKind kind, int value) {
    if (group && isKind(kind, "group specifier to PeopleSetQuantity"))
        std::ranges::fill(countsOf(*group, kind), std::clamp(value, 0, mostPeople));
}

int PeopleGetQuantity(const PeopleGroup* group, PeopleKind kind) {
    if (!group || !isKind(kind, "group specifier to PeopleGetQuantity")) return 0;
    const auto counts = countsOf(*group, kind);
    return std::accumulate(counts.begin(), counts.end(), 0);
}

int PeopleGetLiving(const PeopleGroup* group) {
    return PeopleGetQuantity(group, all) - PeopleGetQuantity(group, dead);
}

void PeopleAddQuantity(PeopleGroup* group, PeopleKind kind, int amount) {
    if (group && kind != all && isKind(kind, "group specifier to PeopleAddQuantity"))
        add(countsOf(*group, kind).front(), amount);
}

void PeopleSetRate(PeopleGroup* group, PeopleRate rate, float value) {
    if (!group) return;
    if (rate == PeopleRate::experience) group->experience = std::clamp(value, 0.f, 1.5f);
    if (rate == PeopleRate::staffing) group->staffing = value;
}

float PeopleGetRate(const PeopleGroup* group, PeopleRate rate) {
    if (!group) return 0;
    if (rate == PeopleRate::experience) return group->experience;
    return rate == PeopleRate::staffing ? group->staffing : 0;
}

float PeopleGetStrength(const PeopleGroup* group) {
    if (!group) return 0;
    return static_cast<float>(PeopleGetQuantity(group, healthy)) * group->experience *
           group->staffing;
}

int PeopleTransfer(PeopleGroup* group, PeopleKind from, PeopleKind to, int count) {
    if (!group || !isKind(from, "from group specifier to PeopleTransfer") ||
        !isKind(to, "to group specifier to PeopleTransfer"))
        return 0;
    const Ship* player = shipGetPlayer();
    const bool watched = player && from == healthy &&
                         (group == player->crew.get() || group == player->militia.get());
    const double before = watched ? casualtyShare(*player) : 0;

    int taken = 0;
    for (int& source : countsOf(*group, from)) taken += takeFrom(source, count - taken);
    const auto destinations = countsOf(*group, to);
    const auto ways = static_cast<int>(destinations.size());
    for (int& destination : destinations) add(destination, taken / ways);
    add(destinations.back(), taken % ways);

    if (watched) warnOfCasualties(before, casualtyShare(*player));
    return taken;
}

int PeopleMove(PeopleGroup* source, PeopleGroup* destination, PeopleKind kind, int count) {
    if (!source || !destination || kind < healthy || kind > all) return 0;
    const auto from = countsOf(*source, kind), to = countsOf(*destination, kind);
    int moved = 0;
    for (size_t i = 0; i < from.size(); ++i) {
        const int taken = takeFrom(from[i], count - moved);
        add(to[i], taken);
        moved += taken;
    }
    return moved;
}

bool PeopleTakeDamage(PeopleGroup* group, float damage) {
    struct Outcome {
        PeopleKind kind;
        float share;
    };
    constexpr Outcome outcomes[] = {{wounded, 0.19f}, {critical, 0.39f}, {dead, 0.42f}};
    if (PeopleGetQuantity(group, healthy) == 0 || !(damage > 0)) return false;
    damage = std::min(damage, float{mostPeople});

    float left = damage;
    for (const auto& [kind, share] : outcomes) {
        const int whole = static_cast<int>(damage * share);
        if (whole) hurt(group, kind, whole);
        left -= static_cast<float>(whole);
    }
    // The rest hits one person at a time; a last fraction is that person's chance.
    for (; left > 0; left -= 1) {
        if (left < 1 && randFloat(1) >= left) break;
        const float draw = randFloat(1);
        hurt(group, draw < 0.19f ? wounded : draw < 0.58f ? critical : dead, 1);
    }
    return PeopleGetQuantity(group, healthy) == 0;
}
