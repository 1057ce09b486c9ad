// Small questions about a ship's state, and its AI flags.
#pragma once

#include "base/flags.h"
#include "game/names.h"

#include <cstdint>
#include <span>

enum class AiFlag : uint32_t;

bool shipIsGoneOrHulked(const Ship* ship);       // also for null
bool shipIsAIFlown(const Ship* ship);            // never the player's
bool shipIsDriven(const Ship* ship);             // by the player, the AI or a peer
bool shipIsControlledAndFree(const Ship* ship);  // driven and not disabled; all others drift
bool shipHasFailingVitalSystem(const Ship* ship);
bool shipHasStopped(const Ship* ship);                    // but for what shakes it
bool shipOutweighs(const Ship* ship, const Ship* other);  // five times, and with a sound hull
double shipMass(const Ship* ship);                        // never 0

// The way from the top of the ship's tree down to the resource; unused entries are -1. False when
// it is longer than `indices`, or the resource is not the ship's.
[[nodiscard]] bool ShipResourceIndices(const Ship* ship, const Resource* resource,
                                       std::span<int> indices, int& depth);
int shipShieldIndex(const Ship* ship, const Resource* shield);  // -1: none of its shields

void shipSetAIFlags(Ship* ship, Flags<AiFlag> flags);
Flags<AiFlag> shipClearAIFlags(Ship* ship, Flags<AiFlag> flags);  // returns those that are left
void shipAIPrintActivePlan(Ship* ship);

void shipMove(Ship* ship);                                  // once a frame, whoever owns it
inline constexpr auto& shipUpdateNetPrediction = shipMove;  // old name
void shipNetForcePositionUpdate(Ship* ship);

// The strength of the turbulence around the ship, for this frame. The ship may be null.
void shipAISetTerrainValue(Ship* ship, double value);
double shipAIGetTerrainValue(const Ship* ship);
