// Whether "Safe Conduct" is fair at the normal difficulty: plain players, alone and four of them,
// bring the freighter across more often than not, and lose her when they only watch.
//
//     bench_conduct              all voyages
//     bench_conduct 4 3          those of so many captains at this difficulty
//     bench_conduct 4 3 17       narrates the one with this seed
#include "base/random.h"
#include "base/text.h"
#include "bench/limits.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/core/random.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/creworders.h"
#include "game/core/gamestate.h"
#include "game/frontend/menu.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/systems/macros.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/settings.h"
#include "tools/stage/apart.h"
#include "tools/stage/duel.h"
#include "tools/stage/liveplayer.h"
#include "tools/stage/plainplayer.h"

#include <cstdio>
#include <cstdlib>
#include <span>

namespace {

constexpr int normalDifficulty = 2, frameRate = 30, enemyTeam = 14;
constexpr double titleIsThere = 2, longestVoyage = 40 * 60;  // game seconds
// The host's strings, as data/scripts/conduct/ has them.
constexpr size_t winnersText = 0, freighterText = 1, waveText = 2;

struct Setup {
    int captains = 1, difficulty = normalDifficulty, seed = 1;
    bool watchOnly = false, narrated = false;
};

class Voyage {
public:
    explicit Voyage(const Setup& setup) : setup_(setup) {}

    // A line: whether it was won, and how it went.
    std::string run() {
        stage_.setFrameRate(frameRate);
        stage_.needsNoVerdict();
        stage_.at(titleIsThere, [this] { begin(); });
        stage_.everyFrame([this] { watch(); });
        const std::string failure = stage_.run().failure;
        const char* const how = !failure.empty() ? failure.c_str()
                                : !decided_      ? "undecided"
                                : won_           ? "won"
                                                 : "lost";
        return textFormat("%s after %.0f s in wave %s, %d ships lost, freighter at %.0f%%", how,
                          seconds_, wave_.c_str(), shipsLost_, 100 * freighterHull_);
    }

private:
    // As a host who has chosen everything in the lobby.
    void begin() {
        netSetHost(true);
        netSetNetworkState(NetPhase::playing);
        GameSettings settings;
        settings.difficulty = setup_.difficulty;
        settings.startScript = "conduct\\conduct.int";
        for (size_t race = 0; race < cruiserCount; ++race)
            shipListAdd(settings, int(race), {textFormat("%s Cruiser", cruisers[race].people)});
        gameSettings() = settings;
        for (int slot = 0; slot < setup_.captains; ++slot) {
            PlayerSlot& record = playerSlot(slot);
            record.type = slot == hostSlot ? SlotType::human : SlotType::computer;
            record.race = (setup_.seed + slot) % int(cruiserCount);
        }
        RandomUniform(-setup_.seed);
        randSetSeed(uint32_t(setup_.seed));
        feEndMenu(FeExit::networkGame);
    }

    void watch() {
        if (!netGameActive() || !mainIsMissionLoaded()) return;
        seconds_ = stage_.seconds();
        const auto& told = playerSlot(hostSlot).strings;
        if (const Ship* const charge = freighter()) freighterHull_ = charge->hull->efficiency;
        wave_ = told[waveText];
        decided_ = !told[winnersText].empty();
        won_ = decided_ && told[winnersText] != "0";
        if (decided_ || stage_.seconds() > longestVoyage) return stage_.endAt(0);
        if (stage_.seconds() < nextLook_) return;
        nextLook_ = stage_.seconds() + plainPlayerReaction;
        for (int slot = 0; slot < setup_.captains; ++slot) play(slot);
        if (setup_.narrated && stage_.seconds() >= nextNarration_) narrate();
    }

    void play(int slot) {
        Ship* const ship = shipFindById(playerSlot(slot).shipNetId);
        const bool lives = shipIsInPlay(ship) && !ship->flags2.has(ShipState2::hulk);
        shipsLost_ += std::exchange(alive_[size_t(slot)], lives) && !lives;
        if (!lives) return;
        // He has officers, but no computer at the helm.
        if (ship != shipGetPlayer() && !shipCurrentPlanIsCrewStation(ship)) {
            (void)orderGunnerWithoutHelmsman(GetOrMakeShipAI(ship));
            applyPowerMacro(ship, 0);
        }
        if (setup_.watchOnly) return;
        if (Ship* const enemy = chooseEnemy(ship))
            plainPlayerFight(ship, enemy);
        else if (const Ship* const charge = freighter())
            plainPlayerSteer(ship, charge);
    }

    // Whoever attacks the freighter, then the nearest.
    Ship* chooseEnemy(const Ship* ship) const {
        const auto urgency = [&](const Ship& enemy) {
            return std::pair(shipTargetShip(&enemy) != freighter(), shipGapDistance(ship, &enemy));
        };
        Ship* chosen = nullptr;
        for (Ship& enemy : ships())
            if (enemy.team == enemyTeam && shipIsInPlay(&enemy) &&
                !enemy.flags2.has(ShipState2::hulk) && !enemy.flags.has(ShipState::cloaked) &&
                (!chosen || urgency(enemy) < urgency(*chosen)))
                chosen = &enemy;
        return chosen;
    }

    static Ship* freighter() {
        return shipFindById(std::atoi(playerSlot(hostSlot).strings[freighterText].c_str()));
    }

    void narrate() {
        nextNarration_ = seconds_ + 10;
        std::printf("%5.0f s, wave %s, freighter %.2f |", seconds_, wave_.c_str(), freighterHull_);
        for (const Ship& ship : ships())
            if (ship.netId != 0 && ship.impulse && &ship != freighter() && shipIsInPlay(&ship))
                std::printf(" %s %.2f", ship.name.c_str(), ship.hull->efficiency);
        std::puts("");
    }

    const Setup setup_;
    Stage stage_{LivePlayer::wholeGame("Captain")};
    double seconds_ = 0, nextLook_ = 0, nextNarration_ = 0, freighterHull_ = 1;
    std::array<bool, slotCount> alive_{};
    int shipsLost_ = 0;
    std::string wave_;
    bool decided_ = false, won_ = false;
};

double shareWon(const Setup& kind) {
    constexpr int voyages = 12;
    const auto reports = apartRun(voyages, [&](size_t i) {
        Setup setup = kind;
        setup.seed = int(i) + 1;
        return Voyage(setup).run();
    });
    int won = 0;
    for (size_t i = 0; i < reports.size(); ++i) {
        const std::string report = reports[i].value_or("crashed");
        std::printf("  %d %d %zu: %s\n", kind.captains, kind.difficulty, i + 1, report.c_str());
        won += report.starts_with("won");
    }
    return double(won) / voyages;
}

}  // namespace

int main(int wordCount, char** words) {
    if (wordCount == 4) {
        const Setup setup{std::atoi(words[1]), std::atoi(words[2]), std::atoi(words[3]), false,
                          true};
        return std::puts(Voyage(setup).run().c_str()) < 0;
    }
    if (wordCount == 3) {
        const double won = shareWon({std::atoi(words[1]), std::atoi(words[2])});
        return std::printf("share won: %.2f\n", won) < 0;
    }
    bench::Limits limits;
    for (const int captains : {1, 4}) {
        const std::string who = textFormat("%d captains: share won ", captains);
        limits.atLeast(who + "by plain players", shareWon({.captains = captains}), 0.5);
        limits.atMost(who + "by onlookers", shareWon({.captains = captains, .watchOnly = true}), 0);
    }
    return limits.exitCode();
}
