#include "game/ship/systems/statistics.h"

#include "base/log.h"
#include "base/state.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/record.h"

#include <algorithm>
#include <map>
#include <set>

namespace {

// By the serial numbers of source and target; 0 is nobody.
using Tallies = std::map<std::pair<uint64_t, uint64_t>, DamageTally>;

// A ship goes on being credited after it is gone: its shots may still be under way.
struct Party {
    uint64_t serial = 0;
    Ref<Ship> ship;

    void set(const Ship* to) {
        serial = to ? to->serial : 0;
        ship = to && !to->flags.has(ShipState::deleted) ? const_cast<Ship*>(to) : nullptr;
    }
};

struct DamageStatistics {
    Tallies byWeapons, byBoarders;
    std::set<uint64_t> dead;  // whose death is counted, or was nobody's victory
    Party source, target;
    bool sourceIsWeapons = true;
    CasualtyKind kind = CasualtyKind::crew;
};
ProgramState<DamageStatistics> statistics;

void count(const DamageReport& report) {
    Tallies& table = statistics->sourceIsWeapons ? statistics->byWeapons : statistics->byBoarders;
    DamageTally& tally = table[{statistics->source.serial, statistics->target.serial}];
    const auto row = static_cast<size_t>(report.kind),
               column = static_cast<size_t>(report.condition);
    switch (report.code) {
        case DamageReport::damage:
            tally.damage += report.amount;
            break;
        case DamageReport::killed:
            tally.killed = true;
            statistics->dead.insert(statistics->target.serial);
            break;
        case DamageReport::disabled:
            tally.disabled = true;
            break;
        case DamageReport::systemDestroyed:
            ++tally.systemsDestroyed;
            break;
        case DamageReport::casualties:
            if (row < tally.casualties.size() && column < tally.casualties[row].size())
                tally.casualties[row][column] =
                    std::min(tally.casualties[row][column] + report.count, mostPeople);
            break;
    }
}

void countAndTell(DamageReport report) {
    count(report);
    if (!netGameActive()) return;
    report.byWeapons = statistics->sourceIsWeapons;
    report.source = statistics->source.ship.get();
    report.target = statistics->target.ship.get();
    peers().netDamageStatsHook(report);
}

double sumOf(const Tallies& table, const Ship* source, const Ship* target, uint32_t damageType) {
    double sum = 0;
    for (const auto& [pair, tally] : table)
        if ((!source || source->serial == pair.first) && (!target || target->serial == pair.second))
            sum += GetDamageInfo(tally, damageType);
    return sum;
}

}  // namespace

void damageStatsSetSource(const Ship* source, bool byWeapons) {
    statistics->source.set(source);
    statistics->sourceIsWeapons = byWeapons;
}

void damageStatsSetTarget(const Ship* target) { statistics->target.set(target); }
void damageStatsSetKind(CasualtyKind kind) { statistics->kind = kind; }
Ship* damageStatsGetSource() { return statistics->source.ship.get(); }

void damageStatsAddDamage(double amount) {
    countAndTell({.code = DamageReport::damage, .amount = amount});
}
void damageStatsMarkKilled() {
    const Ship* const by = statistics->source.ship.get();
    const Ship* const lost = statistics->target.ship.get();
    if (by && lost && by->team == lost->team) return;
    countAndTell({.code = DamageReport::killed});
}
void damageStatsCountDeath(const Ship* ship) {
    damageStatsSetTarget(ship);
    if (statistics->dead.insert(ship->serial).second) damageStatsMarkKilled();
}
void damageStatsMarkDisabled() { countAndTell({.code = DamageReport::disabled}); }
void damageStatsCountSystemDestroyed() { countAndTell({.code = DamageReport::systemDestroyed}); }
void damageStatsAddCasualties(PeopleKind condition, int count) {
    countAndTell({.code = DamageReport::casualties,
                  .kind = statistics->kind,
                  .condition = condition,
                  .count = count});
}

void damageStatsReplay(const DamageReport& report) {
    damageStatsSetSource(report.source, report.byWeapons);
    damageStatsSetTarget(report.target);
    if (report.code == DamageReport::casualties) damageStatsSetKind(report.kind);
    count(report);
}

double GetDamageInfo(const DamageTally& tally, uint32_t damageType) {
    constexpr uint32_t casualtyBits = 0xC000, columnBits = 0x3FFF;
    const uint32_t column = damageType & columnBits;
    if (damageType & casualtyBits) {
        const auto& [crew, boarding, other] = tally.casualties;
        return column < crew.size() ? crew[column] + boarding[column] : 0;
    }
    switch (column) {
        case DamageReport::damage:
            return tally.damage;
        case DamageReport::killed:
            return tally.killed;
        case DamageReport::disabled:
            return tally.disabled;
        case DamageReport::systemDestroyed:
            return tally.systemsDestroyed;
    }
    logLine("Invalid damageType specified to DamageStatistics::GetDamageInfo.");
    return 0;
}

double damageStatsSum(const Ship* source, const Ship* target, uint32_t mask) {
    double sum = 0;
    if (mask & tallyWeapons) sum += sumOf(statistics->byWeapons, source, target, mask);
    if (mask & tallyBoarders) sum += sumOf(statistics->byBoarders, source, target, mask);
    return sum;
}
