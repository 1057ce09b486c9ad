// Whether the fleet fights well: all pairings of the six cruisers at each difficulty, each
// captain against a copy of himself that has learned nothing, and a plain player against them all.
//
//     bench_tournament                          all of it
//     bench_tournament PART [N]                 pairings, memories, players or fighters; N gives
//                                               other seeds
//     bench_tournament vcru dcru 1 77 planet    narrates a duel: difficulty, seed, and one of the
//                                               occasions in tools/stage/duel.cpp
#include "base/text.h"
#include "bench/limits.h"
#include "tools/stage/duel.h"

#include <cstdlib>
#include <numeric>

namespace {

constexpr int rounds = 6, memoryDuels = 300, playerDuels = 120, fighterDuels = 60;
constexpr int seedsPerSeries = 1000;
constexpr double idleSeconds = 60;

using Setups = std::vector<DuelSetup>;
using Results = std::vector<DuelResult>;

double median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

double medianOf(const Results& results, double DuelResult::*figure) {
    std::vector<double> values;
    for (const DuelResult& result : results) values.push_back(result.*figure);
    return median(values);
}

// Each duel that counts is named, so that it can be narrated.
template <class Test>
double count(const char* what, const Setups& setups, const Results& results, Test test) {
    int found = 0;
    for (size_t i = 0; i < results.size(); ++i) {
        if (!test(results[i])) continue;
        std::printf("  %s: %s %s\n", what, setups[i].describe().c_str(),
                    results[i].failure.c_str());
        ++found;
    }
    return found;
}

void judgeSoundness(bench::Limits& limits, const Setups& setups, const Results& results) {
    const auto none = [&](const char* what, auto test) {
        limits.atMost(what, count(what, setups, results, test), 0);
    };
    none("crashes and wild numbers", [](const auto& duel) { return !duel.failure.empty(); });
    none("flights into a planet", [](const auto& duel) { return duel.hitPlanet; });
    none("idle minutes", [](const auto& duel) { return duel.longestIdle >= idleSeconds; });
}

void judgeLength(bench::Limits& limits, const Setups& setups, const Results& results) {
    const std::string level = textFormat("difficulty %d, ", setups.front().difficulty);
    const double open =
        count("undecided", setups, results, [](const auto& duel) { return !duel.decided; });
    limits.atLeast(level + "share decided", 1 - open / double(results.size()), 0.9);
    const double minutes = medianOf(results, &DuelResult::seconds) / 60;
    limits.atLeast(level + "median minutes", minutes, 2);
    limits.atMost(level + "median minutes", minutes, 6);
    std::printf("%smedian of the longest lull: %.0f s\n", level.c_str(),
                medianOf(results, &DuelResult::longestLull));
}

void judgePeoples(bench::Limits& limits, const Setups& setups, const Results& results) {
    for (size_t own = 0; own < cruiserCount; ++own) {
        std::array<int, cruiserCount> against{};
        std::array<int, 3> atDifficulty{};
        std::vector<double> seconds;
        for (size_t i = 0; i < results.size(); ++i) {
            const auto& pair = setups[i].cruiser;
            if ((pair[0] == own) == (pair[1] == own)) continue;
            seconds.push_back(results[i].seconds);
            if (results[i].winner != (pair[1] == own)) continue;
            ++against[pair[pair[0] == own]];
            ++atDifficulty[size_t(setups[i].difficulty)];
        }
        std::string row = textFormat("%-10s wins", cruisers[own].people);
        for (size_t other = 0; other < cruiserCount; ++other)
            row += textFormat(" %c %2d", cruisers[other].people[0], against[other]);
        row += textFormat(", by difficulty %2d %2d %2d, median %3.0f s; share", atDifficulty[0],
                          atDifficulty[1], atDifficulty[2], median(seconds));
        const double share = std::reduce(against.begin(), against.end()) / double(seconds.size());
        limits.atLeast(row, share, 0.3);
        limits.atMost(row, share, 0.7);
    }
}

void printChoices(const Results& results) {
    std::map<std::string, int> sums;
    for (const DuelResult& result : results)
        for (const auto& [name, times] : result.choices) sums[name] += times;
    std::puts("How often each child of the fight graph was chosen:");
    for (const auto& [name, times] : sums) std::printf("%8d %s\n", times, name.c_str());
}

void pairings(bench::Limits& limits, int firstSeed) {
    Setups allSetups;
    Results allResults;
    for (const int difficulty : {0, 1, 2}) {
        const Setups setups = allPairings(difficulty, rounds, firstSeed + int(allSetups.size()));
        const Results results = fightDuels(setups);
        judgeLength(limits, setups, results);
        allSetups.insert(allSetups.end(), setups.begin(), setups.end());
        allResults.insert(allResults.end(), results.begin(), results.end());
    }
    judgeSoundness(limits, allSetups, allResults);
    judgePeoples(limits, allSetups, allResults);
    printChoices(allResults);
}

void memories(bench::Limits& limits, int firstSeed) {
    Setups setups;
    for (int i = 0; i < memoryDuels; ++i) {
        const size_t cruiser = size_t(i) % cruiserCount, round = size_t(i) / cruiserCount;
        setups.push_back({.cruiser = {cruiser, cruiser}, .difficulty = 2, .seed = firstSeed + i});
        setups.back().mind[round % 2] = Mind::untaught;
    }
    const Results results = fightDuels(setups);
    std::array<int, cruiserCount> wins{};
    for (size_t i = 0; i < results.size(); ++i)
        wins[setups[i].cruiser[0]] += results[i].winner == (setups[i].mind[1] == Mind::usual);
    std::string row = "wins against untaught copies (";
    for (size_t i = 0; i < cruiserCount; ++i)
        row += textFormat("%s%c %d", i ? ", " : "", cruisers[i].people[0], wins[i]);
    limits.atLeast(row + ") of 300", std::reduce(wins.begin(), wins.end()), 165);
    judgeSoundness(limits, setups, results);
}

// In a Varkesh against all peoples: a plain player, who neither dodges nor turns a fresh shield to
// the enemy, and the helmsman and gunner of one who looks on.
void players(bench::Limits& limits, int firstSeed) {
    constexpr std::pair<Mind, const char*> minds[] = {{Mind::player, "a plain player"},
                                                      {Mind::officers, "his officers"}};
    constexpr std::pair<double, double> bounds[] = {{0.6, 1}, {0.2, 0.7}, {0, 0.4}};
    Setups setups;
    for (const auto& [mind, name] : minds)
        for (const int difficulty : {0, 1, 2})
            for (size_t i = 0; i < playerDuels; ++i)
                setups.push_back({.cruiser = {0, i % cruiserCount},
                                  .mind = {mind, Mind::usual},
                                  .difficulty = difficulty,
                                  .seed = firstSeed + int(setups.size())});
    const Results results = fightDuels(setups);
    auto duel = results.begin();
    for (const auto& [mind, name] : minds)
        for (size_t difficulty = 0; difficulty < std::size(bounds); ++difficulty) {
            std::array<int, cruiserCount> wins{};
            for (size_t i = 0; i < playerDuels; ++i, ++duel)
                wins[i % cruiserCount] += duel->winner == 0;
            std::string row = textFormat("difficulty %zu, %s wins", difficulty, name);
            for (size_t i = 0; i < cruiserCount; ++i)
                row += textFormat(" %c %d", cruisers[i].people[0], wins[i]);
            const double share = std::reduce(wins.begin(), wins.end()) / double(playerDuels);
            limits.atLeast(row + "; share", share, bounds[difficulty].first);
            limits.atMost(row + "; share", share, bounds[difficulty].second);
        }
    std::printf("The median duel: %.0f s\n", medianOf(results, &DuelResult::seconds));
    judgeSoundness(limits, setups, results);
}

// Two fighters beside their carrier, against a plain player: the harder the game, the more they
// hurt.
void fighters(bench::Limits& limits, int firstSeed) {
    Setups setups;
    for (const int difficulty : {0, 1, 2})
        for (int i = 0; i < fighterDuels; ++i)
            setups.push_back({.cruiser = {size_t(i) % cruiserCount, 0},
                              .mind = {Mind::player, Mind::usual},
                              .difficulty = difficulty,
                              .seed = firstSeed + i,
                              .launchesFighters = true});
    const Results results = fightDuels(setups);
    std::array<double, 3> perMinute{};
    for (size_t difficulty = 0; difficulty < perMinute.size(); ++difficulty) {
        double damage = 0, minutes = 0, lost = 0;
        for (const DuelResult& duel :
             std::span(results).subspan(difficulty * fighterDuels, fighterDuels)) {
            damage += duel.fightersDamage;
            minutes += duel.seconds / 60;
            lost += duel.fightersLost;
        }
        perMinute[difficulty] = damage / minutes;
        std::printf(
            "difficulty %zu: fighters did %.0f damage a duel, %.0f a minute; %.0f of %d lost\n",
            difficulty, damage / fighterDuels, perMinute[difficulty], lost, 2 * fighterDuels);
    }
    for (const size_t difficulty : {1, 2})
        limits.atLeast(textFormat("damage at difficulty %zu beside the one below", difficulty),
                       perMinute[difficulty] / perMinute[difficulty - 1], 1);
    judgeSoundness(limits, setups, results);
}

int narrate(std::span<char*> words) {
    DuelSetup setup{
        .difficulty = std::atoi(words[2]), .seed = std::atoi(words[3]), .narrated = true};
    if (!setup.readOccasion(words[4])) return std::printf("%s is no occasion\n", words[4]), 2;
    for (const size_t i : {0, 1}) {
        const auto found = std::ranges::find(cruisers, std::string_view(words[i]), &Cruiser::file);
        if (found == std::end(cruisers)) return std::printf("%s is no cruiser\n", words[i]), 2;
        setup.cruiser[i] = size_t(found - cruisers);
    }
    const DuelResult result = fightDuels({&setup, 1}).front();
    std::printf("After %.0f s the winner is %s. %s\n", result.seconds,
                result.winner < 0 ? "nobody" : words[size_t(result.winner)],
                result.failure.c_str());
    return result.failure.empty() ? 0 : 1;
}

}  // namespace

int main(int wordCount, char** words) {
    if (wordCount == 6) return narrate({words + 1, 5});
    const std::string_view wanted = wordCount > 1 ? words[1] : "";
    const int firstSeed = 1 + (wordCount > 2 ? std::atoi(words[2]) : 0) * seedsPerSeries;
    bench::Limits limits;
    const std::pair<std::string_view, decltype(&pairings)> parts[] = {{"pairings", pairings},
                                                                      {"memories", memories},
                                                                      {"players", players},
                                                                      {"fighters", fighters}};
    bool known = false;
    for (const auto& [name, run] : parts) {
        if (!wanted.empty() && wanted != name) continue;
        run(limits, firstSeed);
        known = true;
    }
    limits.require("a part that exists", known);
    return limits.exitCode();
}
