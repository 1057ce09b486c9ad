#include "game/ai/order/statbattle.h"

#include "base/state.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/statmodel.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/ship/life/death.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

using enum StatBatFlag;

// From the rim of a battle's sphere.
constexpr double comesAliveWithin = 200000, fadesBeyond = 210000;
constexpr double leastStep = 1e-6;

struct Battles {
    std::vector<std::shared_ptr<StatBat>> list;  // newest first
};

MissionState<Battles> battles;

std::shared_ptr<StatBat> find(int id) {
    const auto found = std::ranges::find(battles->list, id, &StatBat::id);
    return found == battles->list.end() ? nullptr : *found;
}

bool isWrecked(const Ship* ship) {
    return !shipIsInPlay(ship) || ship->flags.has(ShipState::exploding) ||
           ship->flags2.has(ShipState2::hulk);
}

// A ship with the flag has no update of its own. The player's ship needs that, and a wreck does.
void syncShipFlag(Ship* ship) {
    if (!shipIsValid(ship)) return;
    const auto holdsIt = [ship](const auto& battle) {
        return battle->flags.has(statistical) && battle->has(ship);
    };
    const bool held =
        ship != shipGetPlayer() && !isWrecked(ship) && std::ranges::any_of(battles->list, holdsIt);
    if (held == ship->flags2.has(ShipState2::inStatisticalBattle)) return;
    ship->flags2.set(ShipState2::inStatisticalBattle, held);
    if (held) return;

    // Its next update must not take the whole battle for one frame, of repairs and of flight.
    ship->lastUpdateTime = clockGetMissionTime();
    shipPlaceAt(ship, ship->object->position);
}

void syncShipFlags(const StatBat& battle) {
    for (const auto& entry : battle.entries()) syncShipFlag(entry->ship.get());
}

void removeShip(StatBat& battle, const Ship* ship) {
    for (StatBatSide& side : battle.sides)
        std::erase_if(side, [ship](const auto& entry) { return entry->ship == ship; });
}

void addShip(int id, size_t side, Ship* ship) {
    if (!shipIsValid(ship) || shipIsBeingDeleted(ship)) return;
    const auto battle = find(id);
    if (!battle) {
        debugPrint("No StatBat %d found so ship %s not added to SideA!\n", id, nameOf(ship));
        return;
    }
    removeShip(*battle, ship);
    for (const StatBatSide& each : battle->sides) {
        if (each.empty() || shipsInSamePlace(ship, each.front()->ship.get())) continue;
        debugPrint(
            "WARNING!!! Adding %s to stat battle with %s but ships are in different systems!\n",
            nameOf(ship), nameOf(each.front()->ship.get()));
    }

    const auto entry = std::make_shared<StatBatEntry>();
    entry->ship = ship;
    battle->sides[side].insert(battle->sides[side].begin(), entry);
    if (battle->flags.has(statistical)) battle->placeNewEntry(*entry);
    syncShipFlag(ship);
    const auto& system = ship->location.system;
    debugPrint("Ship %s (system %d %d %d) added to side %c of statbat %d\n", nameOf(ship),
               system[0], system[1], system[2], "AB"[side], id);
}

void runStatistically(StatBat& battle) {
    if (battle.flags.has(statistical)) return;
    battle.elapsed = 0;
    battle.flags.clear(byAI);
    battle.flags.set(statistical);
    battle.rate();
    syncShipFlags(battle);
}

// Damage and orders run scripts, which may delete ships and battles.
void runViaAI(StatBat& battle) {
    if (battle.flags.has(byAI)) return;
    battle.flags.clear(statistical);
    battle.flags.set(byAI);
    syncShipFlags(battle);

    const StatBatSide entries = battle.entries();
    for (const auto& entry : entries)
        if (entry->survives()) entry->applyDamage();
    for (const auto& entry : entries) {
        Ship* ship = entry->ship.get();
        if (!isWrecked(ship) && ship != shipGetPlayer()) orderWaitAfar(agentForOrder(ship));
    }
}

// A decided battle leaves its victors free: held once more, they would obey no order until the
// player comes.
bool isUndecided(const StatBat& battle) {
    return std::ranges::none_of(battle.sides, [](const StatBatSide& side) {
        return std::ranges::all_of(side,
                                   [](const auto& entry) { return isWrecked(entry->ship.get()); });
    });
}

bool playerInSamePlace(const StatBat& battle, const Ship* player) {
    const StatBatSide& side = battle.sides[battle.sides[0].empty() ? 1 : 0];
    return !side.empty() && shipsInSamePlace(player, side.front()->ship.get());
}

void checkPlayerProximity(StatBat& battle) {
    const Ship* player = shipGetPlayer();
    if (!player) return;
    const bool here = playerInSamePlace(battle, player);
    const double fromRim = vec3dLength(shipPosition(player) - battle.centre) - battle.radius;
    if (battle.flags.has(statistical)) {
        if (here && (fromRim < comesAliveWithin || battle.has(player))) runViaAI(battle);
    } else if (battle.flags.has(byAI) && isUndecided(battle)) {
        if ((!here || fromRim > fadesBeyond) && !battle.has(player)) runStatistically(battle);
    }
}

}  // namespace

void statBatNew(int id) {
    const auto battle = std::make_shared<StatBat>();
    battle->id = id;
    battles->list.insert(battles->list.begin(), battle);
}

StatBat* statBatFind(int id) { return find(id).get(); }

void statBatAddShipToSideA(int id, Ship* ship) { addShip(id, 0, ship); }

void statBatAddShipToSideB(int id, Ship* ship) { addShip(id, 1, ship); }

void PutSidesOnOpposingEnemyJamTeams(int id, int teamA, int teamB) {
    const auto battle = find(id);
    if (!battle) {
        debugPrint("Stat Battle %d not found for call to putSidesOnOpposingEnemyJamTeams\n", id);
        return;
    }
    if (teamA == teamB) {
        debugPrint(
            "ERROR: PutSidesOnOpposingEnemyJamTeams called setting both sides to same jam team "
            "%d\n",
            teamA);
        return;
    }
    for (const auto& entry : battle->sides[0]) shipSetTeam(entry->ship.get(), teamA);
    for (const auto& entry : battle->sides[1]) shipSetTeam(entry->ship.get(), teamB);
    teamSetRelationship(teamA, teamB, teamEnemy);
    teamSetRelationship(teamB, teamA, teamEnemy);
}

void statBatRunViaAI(int id) {
    const auto battle = find(id);
    if (battle) runViaAI(*battle);
    debugPrint(battle ? "StatBat %d ordered to run via AI!\n"
                      : "No StatBat %d found so not ordered to run via AI!\n",
               id);
}

void statBatRunStatistically(int id) {
    const auto battle = find(id);
    if (battle) runStatistically(*battle);
    debugPrint(battle ? "StatBat %d ordered to run statistically!\n"
                      : "No StatBat %d found so not ordered to run statistically!\n",
               id);
}

void statBatSetTimeDilation(int id, double factor) {
    const auto battle = find(id);
    if (!battle)
        debugPrint("No StatBat %d found so time dilation ignored!\n", id);
    else if (factor > 0)
        battle->timeDilation = factor;
}

void statBatRemoveShip(const Ship* ship) {
    for (const auto& battle : battles->list) removeShip(*battle, ship);
}

void statBatNoteWarpOut(const Ship* ship) {
    Ship* const towed = ship->tractoredShip.get();
    for (const auto& battle : battles->list) {
        if (!battle->flags.hasAny({statistical, byAI})) continue;
        removeShip(*battle, ship);
        if (towed) removeShip(*battle, towed);
    }
    syncShipFlag(towed);  // a calculated battle has held it
}

void statBatDeleteAll() { battles->list.clear(); }

void statBatUpdateAll() {
    const double seconds = mainGetFrameTime();
    statBatUpdateAllWithStep(seconds > 0 ? seconds : leastStep);
}

void statBatUpdateAllWithStep(double seconds) {
    syncShipFlag(shipGetPlayer());  // he may have changed ships
    for (const auto& battle : std::vector(battles->list)) {
        if (battle->flags.has(statistical) && battle->statisticalStep(seconds))
            syncShipFlags(*battle);
        checkPlayerProximity(*battle);
    }
}
