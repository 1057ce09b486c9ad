// 200 shots and 32 beams among 16 cruisers in the real game: a frame's work of moving them and
// testing them for hits. And the search for a new class's attack points, which is made only once.
#include "base/random.h"
#include "bench/yardstick.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/activation.h"
#include "game/weapon/attackfile.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/specialweapons.h"
#include "math/rotation.h"
#include "tools/stage/stage.h"

#include <numbers>
#include <numeric>

namespace {

constexpr int shipCount = 16, shotCount = 200, beamCount = 32;
constexpr int framesInRound = 60, rounds = 4;
constexpr const char* classes[] = {"vcru", "acru", "ncru", "dcru"};
constexpr float scratch = 0.01f;  // the damage of a hit: all ships have to last

int hits = 0;
void countHit(Ship*, DamageKind, float, Ship*) { ++hits; }

// The ships stand in a ring, and fire across it. Every second one has its shields down.
class Battle {
public:
    Battle() {
        for (int i = 0; i < shipCount; ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / shipCount;
            const Vector place = Vector{std::sin(angle), 0, std::cos(angle)} * 4000;
            Ship* ship = loadShipSystems(classes[i / 2 % 4], false, place.x, 0, place.z);
            matrixTurnAxis2Toward(ship->object->orientation, place * (-1.0f / 4000),
                                  ship->object->orientation);
            if (i % 2) resourceTurnOff(ship->shields);
            ships_.push_back(ship);
        }
        for (size_t i = 0; i < shipCount; ++i)
            shipSetTargetObject(ships_[i], ships_[(i + 7) % shipCount]);
        shipAddDamageCallback(countHit);
    }

    double frame() {
        reload();
        const int before = hits;
        const auto start = std::chrono::steady_clock::now();
        shotUpdateAll();
        phaserUpdateAll();
        specialWeaponsUpdate();
        const double time = bench::milliseconds(start);
        timedHits += hits - before;
        return time;
    }

    int timedHits = 0;

private:
    WeaponMount* aimNext(size_t groupIndex) {
        Ship* ship = ships_[random_.next() % shipCount];
        WeaponGroup& group = ship->weaponGroups[groupIndex];
        WeaponMount& mount = *std::ranges::max_element(
            group.mounts, {}, [](const WeaponMount& each) { return each.direction.z; });
        const Vector scatter{random_.below(400) - 200, random_.below(100) - 50, 0};
        mount.aimPoint = shipTargetShip(ship)->object->position + scatter;
        mount.fireDirection = vectorNormalized(mount.aimPoint - weaponPointToWorld(&mount));
        mount.flightTime = group.flightTime;
        mount.shotSpeed = group.topSpeed;
        return &mount;
    }

    void reload() {
        int shots = 0, beams = 0;
        shotForEach([&](Shot&) { ++shots; });
        phaserForEach([&](PhaserBeam&) { ++beams; });
        for (; shots < shotCount; ++shots) shotCreate(aimNext(1))->damage = scratch;
        for (; beams < beamCount; ++beams) phaserLink(phaserCreate(aimNext(0)))->damage = scratch;
    }

    std::vector<Ship*> ships_;
    DecorRandom random_;
};

void measureAttackPoints(bench::Limits& limits) {
    const Ship* first = loadShipSystems("ccru", false, 0, 50000, 0);
    size_t found = 0;
    const double scan = bench::bestOf(3, [&] { found = attackInfoScan(first).size(); });
    limits.atMost("attack points of a new class, in yardsticks", scan / bench::yardstick(), 30);
    limits.require("there are attack points", found > 0);

    const Ship* second = loadShipSystems("ccru", false, 0, -50000, 0);
    limits.require("ships of a class share them",
                   shipGetAttackInfo(first).data() == shipGetAttackInfo(second).data());
    const GamePath path = attackFilePath(first);
    const auto kept = attackFileRead(path);
    limits.require("a file keeps them for the next run", kept && kept->size() == found &&
                                                             attackFileIsValidFor(*kept, first) &&
                                                             !attackFileIsOutdated(path, first));
}

}  // namespace

int main() {
    bench::Limits limits;
    const double yardstick = bench::yardstick();
    Stage stage(
        Stage::Source{"include \"shared/space.script\"\nopenSpace()\n"
                      "board(loadshipat(\"Varkesh Cruiser\", 0, 2000, -9000))\n"
                      "wait 6000\nfinish()"});
    std::optional<Battle> battle;
    std::vector<double> times;
    stage.at(0.2, [&] {
        measureAttackPoints(limits);
        battle.emplace();
    });
    stage.everyFrame([&] {
        if (battle && times.size() < rounds * framesInRound) times.push_back(battle->frame());
    });
    const std::string failure = stage.run().failure;
    limits.require("the battle is fought " + failure,
                   failure.empty() && times.size() == rounds * framesInRound);
    if (times.size() < rounds * framesInRound) return 1;

    // Each round has its salvos and its hits. The first one begins with nothing under way.
    double best = 1e9;
    for (auto round = times.begin() + framesInRound; round != times.end(); round += framesInRound)
        best = std::min(best, std::accumulate(round, round + framesInRound, 0.0) / framesInRound);
    limits.atMost("a frame of shots and beams, in yardsticks", best / yardstick, 1.0 / 20);
    limits.atLeast("hits", battle->timedHits, shotCount);
    return limits.exitCode();
}
