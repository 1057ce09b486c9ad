// Who has done what to whom: damage, kills, destroyed systems and casualties, for each pair of
// ships. The tallies last as long as the program.
//
// The code that deals damage doesn't know its cause. So whoever does sets the source first, and
// every tally goes to the source, target and kind that were set last.
#pragma once

#include "game/names.h"
#include "game/resource/people.h"

#include <array>
#include <cstdint>

enum class CasualtyKind : int { crew, boarding, other };  // the last is counted, but never told

struct DamageTally {
    double damage = 0;
    bool killed = false, disabled = false;
    int systemsDestroyed = 0;
    std::array<std::array<int, 4>, 3> casualties{};  // by CasualtyKind and PeopleKind
};

// What weapons do and what boarders do is kept apart. A null ship stands for nobody.
void damageStatsSetSource(const Ship* source, bool byWeapons);
void damageStatsSetTarget(const Ship* target);
void damageStatsSetKind(CasualtyKind kind);
Ship* damageStatsGetSource();  // null once it is gone

void damageStatsAddDamage(double amount);
void damageStatsMarkKilled();  // a ship of one's own side is no victory, and isn't counted
// It counts once: others may hit the wreck, or another ship before it bursts.
void damageStatsCountDeath(const Ship* ship);
void damageStatsMarkDisabled();
void damageStatsCountSystemDestroyed();
void damageStatsAddCasualties(PeopleKind condition, int count);

// One tally, as machines tell each other of it.
struct DamageReport {
    enum Code { damage, killed, disabled, systemDestroyed, casualties };
    Code code = damage;
    bool byWeapons = true;
    const Ship* source = nullptr;
    const Ship* target = nullptr;
    double amount = 0;
    CasualtyKind kind = CasualtyKind::crew;
    PeopleKind condition = PeopleKind::healthy;
    int count = 0;
};
void damageStatsReplay(const DamageReport& report);  // tallies it without telling the peers

// The low 16 bits choose: 0 damage, 1 killed, 2 disabled, 3 systems destroyed, 0x4000 or 0x8000
// plus a PeopleKind the casualties.
double GetDamageInfo(const DamageTally& tally, uint32_t damageType);
// The mask is a damage type plus these. A null ship stands for all; a deleted one still counts.
constexpr uint32_t tallyWeapons = 0x40000000, tallyBoarders = 0x80000000;
double damageStatsSum(const Ship* source, const Ship* target, uint32_t mask);
