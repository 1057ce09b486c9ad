#include "game/ship/jamming.h"

#include "game/core/teams.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

void teamAddShipJamming(const Resource* resource) {
    if (resource && resource->ship)
        teamAddJamming(resource->ship->team, resourceGetReceivedPower(resource));
}

float teamGetHostileJamming(const Ship* ship) {
    return ship ? teamGetJammingOfOthers(ship->team) : 0;
}

void teamApplyHostileJamming(Resource* resource) {
    if (!resource || !resource->ship) return;
    const int team = resource->ship->team;
    const float surplus = teamGetJammingOfOthers(team) - teamGetJamming(team);
    if (surplus > 0) resourceAddInterference(resource, surplus);
}
