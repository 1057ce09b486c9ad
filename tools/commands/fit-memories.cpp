// fit-memories FOLDER [ROUNDS [CLASS]]: writes what each class's captain knows, for
// data/memories/, or only that class's.
//
// Captains who choose at random fight about a thousand duels. For each class and plan, a
// regression then predicts from the features at the choice the damage dealt and taken after it.
// Most features hardly vary, so a plan's weights are drawn toward those of all the class's plans.
#include "base/text.h"
#include "tools/formats/files.h"
#include "tools/stage/duel.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int usualRounds = 24;
constexpr int firstSeed = 1'000'000;  // far from the tournament's
// As many lessons as it takes to outweigh the pull toward the common weights.
constexpr double classStiffness = 1, planStiffness = 60;
constexpr size_t n = targetFeatureCount;

using Lessons = std::vector<const Lesson*>;
using Weights = TargetFeatures;

double predict(const Weights& weights, const Lesson& lesson) {
    double sum = 0;
    for (size_t i = 0; i < n; ++i) sum += weights[i] * lesson.features[i];
    return sum;
}

// Each row ends with its right side. The matrix is positive definite, so it needs no pivoting.
Weights solve(std::vector<std::array<double, n + 1>> rows) {
    for (size_t pivot = 0; pivot < n; ++pivot)
        for (size_t row = 0; row < n; ++row) {
            if (row == pivot) continue;
            const double factor = rows[row][pivot] / rows[pivot][pivot];
            for (size_t i = pivot; i <= n; ++i) rows[row][i] -= factor * rows[pivot][i];
        }
    Weights solution;
    for (size_t i = 0; i < n; ++i) solution[i] = rows[i][n] / rows[i][i];
    return solution;
}

// Ridge regression about `prior`.
Weights fit(const Lessons& lessons, double Lesson::*outcome, Weights prior, double stiffness) {
    std::vector<std::array<double, n + 1>> rows(n);
    for (size_t i = 0; i < n; ++i) rows[i][i] = stiffness;
    for (const Lesson* lesson : lessons) {
        const double error = lesson->*outcome - predict(prior, *lesson);
        for (size_t i = 0; i < n; ++i) {
            for (size_t k = 0; k < n; ++k) rows[i][k] += lesson->features[i] * lesson->features[k];
            rows[i][n] += lesson->features[i] * error;
        }
    }
    const Weights change = solve(std::move(rows));
    for (size_t i = 0; i < n; ++i) prior[i] += change[i];
    return prior;
}

std::string line(const char* word, const Weights& weights) {
    std::string text = word;
    for (const double weight : weights)
        text += textFormat(" %g", std::round(weight * 100) / 100 + 0.0);
    return text + '\n';
}

// A plan that was never chosen gets the common weights: random ones would be of another scale.
std::string memoryText(size_t cruiser, const std::vector<DuelResult>& results) {
    Lessons all;
    std::map<std::string, Lessons> byPlan;
    for (const DuelResult& result : results) {
        for (const auto& [plan, times] : result.choices) byPlan[plan];
        for (const Lesson& lesson : result.lessons) {
            byPlan[lesson.plan];
            if (lesson.cruiser != cruiser) continue;
            all.push_back(&lesson);
            byPlan[lesson.plan].push_back(&lesson);
        }
    }
    const Weights reward = fit(all, &Lesson::dealt, {}, classStiffness);
    const Weights harm = fit(all, &Lesson::taken, {}, classStiffness);
    std::string text = textFormat("# Written by fit-memories, from %zu duels.\n", results.size());
    for (const auto& [plan, lessons] : byPlan) {
        double dealt = 0, taken = 0;
        for (const Lesson* lesson : lessons) {
            dealt += (lesson->dealt - predict(reward, *lesson)) / double(lessons.size());
            taken += (lesson->taken - predict(harm, *lesson)) / double(lessons.size());
        }
        text +=
            textFormat("plan %s # chosen %zu times; dealt %+.1f, took %+.1f beside the others\n",
                       plan.c_str(), lessons.size(), dealt, taken);
        text += line("reward", fit(lessons, &Lesson::dealt, reward, planStiffness));
        text += line("harm", fit(lessons, &Lesson::taken, harm, planStiffness));
    }
    return text;
}

// All pairings of the cruisers, and a fighter against each of them and against its like.
std::vector<DuelSetup> lessonsOf(int difficulty, int rounds, int seed) {
    std::vector<DuelSetup> setups = allPairings(difficulty, rounds, seed);
    for (int round = 0; round < rounds; ++round)
        for (size_t other = 0; other <= fighter; ++other)
            setups.push_back({.cruiser = {fighter, other},
                              .difficulty = difficulty,
                              .seed = seed + int(setups.size())});
    for (DuelSetup& setup : setups) setup.mind.fill(Mind::exploring);
    return setups;
}

}  // namespace

int main(int count, char** arguments) {
    const int rounds = count > 2 ? std::atoi(arguments[2]) : usualRounds;
    const std::string_view only = count > 3 ? arguments[3] : "";
    if (count < 2 || rounds <= 0) {
        std::fputs("Usage: fit-memories FOLDER [ROUNDS [CLASS]]\n", stderr);
        return 2;
    }
    std::vector<DuelSetup> setups = lessonsOf(1, rounds, firstSeed);
    for (const DuelSetup& setup : lessonsOf(2, rounds, 2 * firstSeed)) setups.push_back(setup);
    const auto isWanted = [only](size_t cruiser) {
        return only.empty() || only == cruisers[cruiser].file;
    };
    std::erase_if(setups, [&](const DuelSetup& setup) {
        return !isWanted(setup.cruiser[0]) && !isWanted(setup.cruiser[1]);
    });

    const std::vector<DuelResult> results = fightDuels(setups);
    for (size_t i = 0; i < results.size(); ++i) {
        if (results[i].failure.empty()) continue;
        std::fprintf(stderr, "%s: %s\n", setups[i].describe().c_str(), results[i].failure.c_str());
        return 1;
    }
    for (size_t i = 0; i < std::size(cruisers); ++i) {
        if (!isWanted(i)) continue;
        const auto path =
            std::filesystem::path(arguments[1]) / textFormat("%s.txt", cruisers[i].file);
        if (make::writeFile(path, make::toBytes(memoryText(i, results)))) continue;
        std::fprintf(stderr, "%s can't be written\n", path.c_str());
        return 1;
    }
    return 0;
}
