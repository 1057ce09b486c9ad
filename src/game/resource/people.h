// A body of people aboard: a crew, its militia, a ship's marines or a boarding party.
//
// Every operation takes a null group, and then does nothing and returns 0.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

// Scripts and peers pass these as numbers; operations refuse others.
enum class PeopleKind : int { healthy, wounded, critical, dead, all };
enum class PeopleRate : int { experience, staffing };

constexpr int mostPeople = 1 << 24;  // of one kind, so that sums of them stay in an int

struct PeopleGroup {
    std::array<int, 4> count{};  // by PeopleKind, never below 0
    float experience = 1;        // 0 to 1.5
    float staffing = 1;
    uint64_t sentDigest = 0;  // the network's
};

std::unique_ptr<PeopleGroup> PeopleCreate();

void PeopleSetQuantity(PeopleGroup* group, PeopleKind kind, int value);  // all: each of the four
int PeopleGetQuantity(const PeopleGroup* group, PeopleKind kind);        // all: their sum
int PeopleGetLiving(const PeopleGroup* group);
void PeopleAddQuantity(PeopleGroup* group, PeopleKind kind, int amount);
void PeopleSetRate(PeopleGroup* group, PeopleRate rate, float value);
float PeopleGetRate(const PeopleGroup* group, PeopleRate rate);
float PeopleGetStrength(const PeopleGroup* group);  // the healthy, times both rates

// Changes the condition of up to `count` people and returns their number. From all: the healthiest
// first. The player's doctor speaks up when a tenth and when a quarter of the crew are down.
int PeopleTransfer(PeopleGroup* group, PeopleKind from, PeopleKind to, int count);
// Up to `count` people change their group and keep their condition. Returns their number.
int PeopleMove(PeopleGroup* source, PeopleGroup* destination, PeopleKind kind, int count);
// A point of damage hurts one healthy person. True when this call took the last of them.
bool PeopleTakeDamage(PeopleGroup* group, float damage);
