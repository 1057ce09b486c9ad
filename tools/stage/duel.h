// Duels between two captains in the real game, without pictures.
//
// Each has a process of its own, so it depends on nothing but its setup, and a crash spoils only
// one. bench/tournament judges the fleet by them, and fit-memories learns from them.
#pragma once

#include "game/ai/agent/shiplearning.h"

#include <array>
#include <map>
#include <span>
#include <string>
#include <vector>

struct Cruiser {
    const char *file, *people, *kind = "Cruiser";
};
constexpr Cruiser cruisers[] = {
    {"vcru", "Varkesh"}, {"acru", "Allumbrine"}, {"ncru", "Nolvari"},           {"dcru", "Dask"},
    {"ccru", "Crysand"}, {"mcru", "Morivanth"},  {"vfig", "Varkesh", "Fighter"}};
// The last one only learns: nobody compares a fighter with them.
constexpr size_t cruiserCount = std::size(cruisers) - 1, fighter = cruiserCount;
constexpr double longestDuel = 15 * 60;  // game seconds

enum class Mind {
    usual,
    untaught,   // fresh random weights in place of his memory file
    exploring,  // takes any manoeuvre that isn't vetoed, and tells what came of it
    player,     // a plain one: nose on the enemy, and fire. Only the first ship
    officers,   // the player's, who leaves the fight to his helmsman and gunner
};

struct DuelSetup {
    std::array<size_t, 2> cruiser{};
    std::array<Mind, 2> mind{};
    int difficulty = 1;
    int seed = 1;  // above 0: it gives the places, the headings and all dice
    bool nearPlanet = false;
    bool launchesFighters = false;  // the second ship, a Varkesh
    bool narrated = false;  // prints both ships' state at each choice, and every few seconds

    bool isFlownByPlayer() const { return mind[0] == Mind::player || mind[0] == Mind::officers; }
    std::string describe() const;  // in five words
    [[nodiscard]] bool readOccasion(std::string_view lastWord);
};

// An exploring captain's choice, and the damage that followed it.
struct Lesson {
    size_t cruiser = 0;
    std::string plan;
    TargetFeatures features{};
    double dealt = 0, taken = 0;  // as shipTotalDamage counts; later damage counts less
};

struct DuelResult {
    std::string failure;  // of the game: a crash, a missing file, a number gone wild
    bool decided = false;
    int winner = -1;  // none when both are lost
    double seconds = 0;
    bool hitPlanet = false;
    // The longest that a ship which could, and which saw its enemy, neither flew nor fired.
    double longestIdle = 0;
    double longestLull = 0;     // in which neither fired
    double fightersDamage = 0;  // what the launched fighters' hits were worth
    int fightersLost = 0;
    std::map<std::string, int> choices;  // by child of the fight graph
    std::vector<Lesson> lessons;
};

// As many at a time as there are cores, or as VARKESH_JOBS says. The caller must have no threads.
std::vector<DuelResult> fightDuels(std::span<const DuelSetup> setups);

// All 21 pairings, so many times each. Every third round is near a planet.
std::vector<DuelSetup> allPairings(int difficulty, int rounds, int firstSeed);
