// A captain, "Own", and his target, "Foe", in the real game.
#pragma once

#include "game/ai/agent/shiplearning.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/core/memory.h"
#include "game/ai/motion/nearestplanet.h"
#include "game/ai/order/combatorders.h"
#include "math/interpolate.h"
#include "math/rotation.h"
#include "tests/game/ai/plan/story.h"

inline Ship* own() { return named("Own"); }
inline Ship* foe() { return named("Foe"); }
inline RShipAI& captain() { return *agentOf("Own"); }
inline Ship* planet() { return shipFindClosestNearbyPlanet(own(), never).body; }

inline double gap() { return shipGapDistance(own(), foe()); }
inline double speed() { return shipVelocityInShipFrame(own()).z; }
inline double facing() { return vec3Dot(shipAxisZ(own()), shipVectorTo(own(), foe())); }
inline bool cloaked() { return own()->flags.has(ShipState::cloaked); }

inline std::string rootOf(const Ship* ship) { return GetShipCurrentPlanName(ship); }
inline const RPlan* chosenChild() {
    return captain().planner.root() ? captain().planner.root()->currentChild() : nullptr;
}
inline bool runs(std::string_view name) { return chosenChild() && chosenChild()->name() == name; }

// The player only watches.
inline std::vector<Story::Actor> duellists(const char* ownClass, DVector foePlace,
                                           const char* foeClass = "Crysand Cruiser") {
    return {{"Crysand Freighter", "Watcher", 3, {0, 500000, 0}},
            {ownClass, "Own", 1, {}},
            {foeClass, "Foe", 2, foePlace}};
}

inline void setOff(Ship* ship, const DVector& position, const DVector& heading, double pace = 0) {
    DMatrix orientation;
    mat3dTurnAxis2Toward(orientation, vec3Normalized(heading + DVector(1e-3, 0, 0)));
    shipPlaceWithOrientation(ship, position, orientation);
    ship->velocity = ship->object->localVelocity = {0, 0, float(pace)};
}

// From now on the captain takes the plan of this name whenever it isn't vetoed.
inline void favor(std::string_view name) {
    captain().SetLearningWeights(1, 0, 0);
    captain().SelectMemoryFile(foe());
    std::ranges::fill(captain()
                          .memory()
                          .findOrCreateNode(name, targetFeatureCount, targetFeatureCount)
                          .rewardWeights,
                      1000.0);
}
