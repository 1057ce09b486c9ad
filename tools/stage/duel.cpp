#include "tools/stage/duel.h"

#include "base/random.h"
#include "base/text.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/combat/damagetotal.h"
#include "game/ai/combat/fighters.h"
#include "game/ai/core/memory.h"
#include "game/ai/core/random.h"
#include "game/ai/fight/repertoire.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/gunnery/trigger.h"
#include "game/ai/motion/nearestplanet.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/creworders.h"
#include "game/ai/power/usable.h"
#include "game/core/clock.h"
#include "game/frontend/options/registry.h"
#include "game/resource/people.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "math/rotation.h"
#include "tools/stage/apart.h"
#include "tools/stage/choicelog.h"
#include "tools/stage/plainplayer.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <sstream>

namespace {

constexpr int frameRate = 30;
constexpr double startingGap = 18000, openSpace = 500000;
constexpr double lowestStart = 8000, highestStart = 30000;  // above a planet
constexpr double wildDistance = 2e7, wildSpeed = 1e4;
constexpr double shortestFlight = 1000;  // a ship that stays within this hasn't flown
constexpr double creditSeconds = 20;     // damage so long after a choice counts 1/e
constexpr float playersCrew = 1.5f;      // their experience, as shared/mission.script sets it
constexpr double narrationSeconds = 5;

// The player has no view. Unless he takes part, he is far off.
constexpr const char* script = R"(
    include "shared/home.script"
    openSpace()
    setTeamRelationship(1, 2, enemies)
    setTeamRelationship(2, 1, enemies)
    critical proc enter {
        var first = place("%s %s", "0", 1, 0, 0, 0)
        place("%s %s", "1", 2, 0, 9000, 0)
        if not %d { first = place("Varkesh Fighter", "Watcher", 3, 0, -900000, 0) }
        shipsetplayer(first)
    }
    enter()
    while 1 { wait 60000 })";

double fightersDamage = 0;

void countFightersHit(Ship*, DamageKind, float amount, Ship* source) {
    if (shipIsValid(source) && source->flags2.has(ShipState2::carriedFighter))
        fightersDamage += amount;
}

DVector randomDirection() {
    const double z = 2 * RandomUniform() - 1, angle = 2 * std::numbers::pi * RandomUniform();
    return {std::sqrt(1 - z * z) * std::cos(angle), std::sqrt(1 - z * z) * std::sin(angle), z};
}

double weaponCharge(const Ship* ship) {
    double sum = 0;
    for (const WeaponGroup& group : ship->weaponGroups)
        for (const WeaponMount& mount : group.mounts)
            if (resourceIsOnline(mount.system)) sum += mount.system->charge;
    return sum;
}

// Every shot leaves its direction on its mount.
DVector lastShots(const Ship* ship) {
    DVector sum;
    for (const WeaponGroup& group : ship->weaponGroups)
        for (const WeaponMount& mount : group.mounts) sum += DVector(mount.fireDirection);
    return sum;
}

bool canAct(const Ship* ship, const Ship* enemy) {
    if (resourceBelowLimit(ship->impulse) && !ship->tractorHolder) return true;
    return std::ranges::any_of(ship->weaponGroups, [&](const WeaponGroup& group) {
        return group.ammunition != 0 && shipGapDistance(ship, enemy) <= group.range &&
               std::ranges::any_of(group.arcSystems, resourceBelowLimit);
    });
}

bool isWild(const Ship* ship) {
    const double fastest = ship->flags.hasAny(shipWarpStates) ? wildDistance : wildSpeed;
    bool sane = vec3dLength(shipPosition(ship)) < wildDistance &&
                vec3dLength(shipWorldVelocity(ship)) < fastest &&
                std::abs(vec3dLength(shipAxisZ(ship)) - 1) < 0.01;
    resourceForEach(ship->resources, [&](const Resource& system) {
        sane = sane && system.efficiency >= 0 && system.efficiency <= 1 &&
               std::isfinite(system.charge + system.output + system.receivedPower);
    });
    return !sane;
}

struct Side {
    bool isLost() const {
        return !shipIsValid(ship.get()) || ship->team != team ||
               ship->flags.hasAny(
                   {ShipState::exploding, ShipState::disabled, ShipState::crewLost}) ||
               ship->flags2.has(ShipState2::hulk);
    }
    // A ship dies of its hull, whatever else still works.
    double damage() const { return worth * (isLost() ? 1 : 1 - ship->hull->efficiency); }

    Ref<Ship> ship;
    int team = 0;
    double worth = 0, damageBefore = 0;
    double lastActed = 0;
    DVector placeThen{}, shotsThen{};
    std::vector<std::pair<double, Lesson>> lessons{};  // with the time of the choice
};

class Duel {
public:
    explicit Duel(const DuelSetup& setup)
        : setup_(setup),
          stage_(Stage::Source{
              textFormat(script, cruisers[setup.cruiser[0]].people, cruisers[setup.cruiser[0]].kind,
                         cruisers[setup.cruiser[1]].people, cruisers[setup.cruiser[1]].kind,
                         setup.isFlownByPlayer()),
              textFormat("limit %g\n", longestDuel + 10)}) {}

    DuelResult run() {
        stage_.setFrameRate(frameRate);
        stage_.at(0.5, [this] { begin(); });
        stage_.everyFrame([this] {
            if (running_) watch();
        });
        const std::string failure = stage_.run().failure;
        if (!failure.empty()) result_.failure = failure;
        for (const Side& side : sides_)
            for (const auto& [time, lesson] : side.lessons) result_.lessons.push_back(lesson);
        return result_;
    }

private:
    void begin() {
        optionsFindRow("Difficulty")->set(setup_.difficulty);
        RandomUniform(-setup_.seed);
        randSetSeed(uint32_t(setup_.seed));
        for (Ship& ship : ships())
            if (ship.name == "0" || ship.name == "1")
                sides_[ship.name == "1"] = {&ship, ship.team, shipTotalValue(&ship)};
        if (setup_.isFlownByPlayer())
            PeopleSetRate(sides_[0].ship->crew.get(), PeopleRate::experience, playersCrew);
        place();
        for (const size_t i : {0, 1}) {
            RShipAI* captain = GetOrMakeShipAI(sides_[i].ship.get());
            if (setup_.mind[i] == Mind::exploring) captain->SetLearningWeights(1, 1, 1);
            Ship* const enemy = sides_[1 - i].ship.get();
            if (setup_.mind[i] == Mind::officers) {
                shipSetTargetObject(sides_[i].ship.get(), enemy);
                shipLockTarget(sides_[i].ship.get());
                orderHelmsmanFollowTarget(captain);
            } else if (setup_.mind[i] != Mind::player) {
                orderAttack(captain, enemy);
            }
        }
        if (setup_.launchesFighters) {
            Ship* const carrier = sides_[1].ship.get();
            for (int bay = 0; bay < std::ssize(carrier->fighters); ++bay)
                launchFighter(carrier, bay, fighterAttack, sides_[0].ship.get());
            fighters_ = carrier->fighters;
            shipAddDamageCallback(countFightersHit);
        }
        for (const Plan& child : fightManeuvers(nullptr)) result_.choices[child->name()] = 0;
        start_ = clockGetMissionTime();
        running_ = true;
    }

    // They face each other, more or less.
    void place() {
        planet_ = shipFindClosestNearbyPlanet(sides_[0].ship.get(), openSpace).body;
        const DVector up = randomDirection();
        const double altitude = std::lerp(lowestStart, highestStart, RandomUniform());
        const DVector middle =
            shipPosition(planet_.get()) +
            (setup_.nearPlanet ? up * (planet_->radius + altitude) : DVector(0, openSpace, 0));
        DVector across = vec3Normalized(vec3Cross(up, randomDirection()));
        for (Side& side : sides_) {
            DMatrix orientation;
            mat3dTurnAxis2Toward(orientation, vec3Normalized(across + randomDirection() * 0.7));
            shipPlaceWithOrientation(side.ship.get(), middle - across * (startingGap / 2),
                                     orientation);
            across = -across;
        }
    }

    void watch() {
        result_.seconds = clockGetMissionTime() - start_;
        for (const size_t i : {0, 1}) credit(sides_[i], sides_[1 - i]);
        for (const Side& side : sides_) watchFlight(side);
        const bool lost[] = {sides_[0].isLost(), sides_[1].isLost()};
        result_.decided = lost[0] || lost[1];
        if (lost[0] != lost[1]) result_.winner = lost[0];
        if (result_.decided || result_.seconds >= longestDuel || !result_.failure.empty()) {
            running_ = false;
            result_.fightersDamage = fightersDamage;
            if (setup_.launchesFighters)
                result_.fightersLost =
                    int(std::ranges::count_if(fighters_, [](const auto& fighter) {
                        return !shipIsValid(fighter.get()) || fighter->flags2.has(ShipState2::hulk);
                    }));
            return stage_.endAt(0);
        }
        for (const size_t i : {0, 1}) {
            watchActivity(sides_[i], sides_[1 - i].ship.get());
            // A fight selects the class's file whenever it starts over.
            if (setup_.mind[i] == Mind::untaught) sides_[i].ship->ai->memoryFile = &blankMemory_;
        }
        if (setup_.mind[0] == Mind::player && result_.seconds >= nextKeys_) {
            nextKeys_ = result_.seconds + plainPlayerReaction;
            plainPlayerFight(sides_[0].ship.get(), sides_[1].ship.get());
        }
        noteChoices();
        if (setup_.narrated && result_.seconds >= nextNarration_) narrate();
    }

    void watchFlight(const Side& side) {
        const Ship* ship = side.ship.get();
        if (!shipIsValid(ship)) return;
        if (shipGapDistance(ship, planet_.get()) == 0) result_.hitPlanet = true;
        if (isWild(ship)) result_.failure = "a number has gone wild";
    }

    void watchActivity(Side& side, const Ship* enemy) {
        const Ship* ship = side.ship.get();
        const DVector shots = lastShots(ship);
        const bool fired = std::exchange(side.shotsThen, shots) != shots;
        if (fired) lastShot_ = result_.seconds;
        if (fired || vec3dLength(shipPosition(ship) - side.placeThen) > shortestFlight ||
            !canAct(ship, enemy) || enemy->flags.has(ShipState::cloaked)) {
            side.lastActed = result_.seconds;
            side.placeThen = shipPosition(ship);
        }
        result_.longestIdle = std::max(result_.longestIdle, result_.seconds - side.lastActed);
        result_.longestLull = std::max(result_.longestLull, result_.seconds - lastShot_);
    }

    void noteChoices() {
        const size_t known = log_.choices().size();
        log_.look();
        for (const ChoiceLog::Choice& choice : std::span(log_.choices()).subspan(known)) {
            const size_t i = choice.ship == "1";
            if (result_.choices.contains(choice.child)) ++result_.choices[choice.child];
            if (setup_.mind[i] == Mind::exploring) beginLessons(i);
            nextNarration_ = 0;
        }
    }

    void beginLessons(size_t i) {
        RShipAI& captain = *sides_[i].ship->ai;
        const TargetFeatures features = targetFeatures(captain, sides_[1 - i].ship.get());
        for (RPlan* plan = captain.planner.root(); plan; plan = plan->currentChild())
            if (dynamic_cast<ShipLearningPlan*>(plan))
                sides_[i].lessons.push_back(
                    {result_.seconds, {setup_.cruiser[i], plan->name(), features}});
    }

    // What a manoeuvre gains or risks may show only in the next one.
    void credit(Side& hurt, Side& other) {
        const double now = hurt.damage(), damage = now - std::exchange(hurt.damageBefore, now);
        if (damage <= 0) return;
        const auto share = [&](double chosen) {
            return damage * std::exp((chosen - result_.seconds) / creditSeconds);
        };
        for (auto& [chosen, lesson] : hurt.lessons) lesson.taken += share(chosen);
        for (auto& [chosen, lesson] : other.lessons) lesson.dealt += share(chosen);
    }

    void narrate() {
        nextNarration_ = result_.seconds + narrationSeconds;
        std::printf("%5.1f gap %5.0f", result_.seconds,
                    shipGapDistance(sides_[0].ship.get(), sides_[1].ship.get()));
        for (const Side& side : sides_) {
            const Ship* ship = side.ship.get();
            const RPlan* plan = ship->ai->planner.root();
            while (plan && plan->currentChild()) plan = plan->currentChild();
            double shields = 0;
            for (const Resource* facing : shipShieldFacings(ship))
                if (facing) shields += facing->charge;
            std::printf(" | hull %.2f drive %.2f shields %4.0f guns %3.0f speed %4.0f",
                        ship->hull->efficiency, ship->impulse->efficiency, shields,
                        weaponCharge(ship), shipVelocityInShipFrame(ship).z);
            if (setup_.nearPlanet)
                std::printf(" height %5.0f", shipGapDistance(ship, planet_.get()));
            std::printf(" %c%c %-28.28s", ship->flags.has(ShipState::cloaked) ? 'C' : ' ',
                        ship->tractorHolder ? 'T' : ' ', plan ? plan->name().c_str() : "");
        }
        std::puts("");
    }

    const DuelSetup setup_;
    MemoryDirectory nowhere_{"nowhere"};
    MemoryFile blankMemory_{nowhere_, "blank"};
    Stage stage_;
    DuelResult result_;
    std::array<Side, 2> sides_;
    Ref<Ship> planet_;
    std::vector<Ref<Ship>> fighters_;
    ChoiceLog log_;
    bool running_ = false;
    double start_ = 0, lastShot_ = 0, nextKeys_ = 0, nextNarration_ = 0;
};

// --- A result's way from its process to the caller's

class Wire {
public:
    Wire(std::iostream& stream, bool writes) : stream_(stream), writes_(writes) {}

    bool carry(DuelResult& result) {
        items(result.failure);
        plain(result.decided, result.winner, result.seconds, result.hitPlanet, result.longestIdle,
              result.longestLull, result.fightersDamage, result.fightersLost);
        std::vector<std::pair<std::string, int>> choices(result.choices.begin(),
                                                         result.choices.end());
        length(choices);
        for (auto& [name, count] : choices) items(name), plain(count);
        result.choices.insert(choices.begin(), choices.end());
        length(result.lessons);
        for (Lesson& lesson : result.lessons) {
            items(lesson.plan);
            plain(lesson.cruiser, lesson.features, lesson.dealt, lesson.taken);
        }
        return bool(stream_);
    }

private:
    void bytes(void* data, size_t size) {
        if (writes_)
            stream_.write(static_cast<char*>(data), std::streamsize(size));
        else
            stream_.read(static_cast<char*>(data), std::streamsize(size));
    }
    void plain(auto&... values) { (bytes(&values, sizeof values), ...); }
    void length(auto& list) {
        size_t size = list.size();
        plain(size);
        if (stream_) list.resize(size);
    }
    void items(std::string& text) {
        length(text);
        bytes(text.data(), text.size());
    }

    std::iostream& stream_;
    bool writes_;
};

// The last of the words that name a duel.
struct Occasion {
    const char* word;
    std::array<Mind, 2> mind{};
    bool nearPlanet = false, launchesFighters = false;
};
constexpr Occasion occasions[] = {
    {"space"},
    {.word = "planet", .nearPlanet = true},
    {"player", {Mind::player}},
    {"officers", {Mind::officers}},
    {.word = "fighters", .mind = {Mind::player}, .launchesFighters = true},
    {"untaught", {Mind::untaught}},
    {"taught", {Mind::usual, Mind::untaught}},
    {"lesson", {Mind::exploring, Mind::exploring}},
    {"planetlesson", {Mind::exploring, Mind::exploring}, true},
};

}  // namespace

std::string DuelSetup::describe() const {
    const auto occasion = std::ranges::find_if(occasions, [this](const Occasion& each) {
        return each.mind == mind && each.nearPlanet == nearPlanet &&
               each.launchesFighters == launchesFighters;
    });
    return textFormat("%s %s %d %d %s", cruisers[cruiser[0]].file, cruisers[cruiser[1]].file,
                      difficulty, seed, occasion == std::end(occasions) ? "?" : occasion->word);
}

bool DuelSetup::readOccasion(std::string_view lastWord) {
    const auto found = std::ranges::find(occasions, lastWord, &Occasion::word);
    if (found == std::end(occasions)) return false;
    mind = found->mind;
    nearPlanet = found->nearPlanet;
    launchesFighters = found->launchesFighters;
    return true;
}

std::vector<DuelResult> fightDuels(std::span<const DuelSetup> setups) {
    auto reports = apartRun(setups.size(), [&](size_t i) {
        DuelResult result = Duel(setups[i]).run();
        std::stringstream report;
        Wire(report, true).carry(result);
        return report.str();
    });
    std::vector<DuelResult> results(setups.size());
    for (size_t i = 0; i < results.size(); ++i) {
        std::stringstream report(reports[i].value_or(""));
        if (!Wire(report, false).carry(results[i])) results[i].failure = "the game has crashed";
    }
    return results;
}

std::vector<DuelSetup> allPairings(int difficulty, int rounds, int firstSeed) {
    std::vector<DuelSetup> setups;
    for (int round = 0; round < rounds; ++round)
        for (size_t a = 0; a < cruiserCount; ++a)
            for (size_t b = a; b < cruiserCount; ++b)
                setups.push_back({.cruiser = {round % 2 ? b : a, round % 2 ? a : b},
                                  .difficulty = difficulty,
                                  .seed = firstSeed + int(setups.size()),
                                  .nearPlanet = round % 3 == 2});
    return setups;
}
