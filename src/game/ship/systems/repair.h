// How damaged systems recover: a little in every frame, by their share of damage control's work,
// or at once by a script.
#pragma once

#include "game/ship/systems/resource.h"

double resourceRepairGain(const Resource* resource);  // in efficiency, for a point of work
// Over the whole subtrees, of all systems that are damaged but not beyond repair.
float resourceSumRepairPriority(const ResourceList& nodes);
// Each such system gains priority * rate * seconds * scale points, and its children their share.
void resourceRepairSubtree(Resource* resource, double rate, double seconds, double scale);
// One that lies below others gets its gain once more for each of them.
void resourceRepairList(const ResourceList& nodes, double rate, double seconds, double scale);

// Repairs by so many points, without an upper limit, and brings back a system that damage had
// switched off. True when it is whole afterwards.
bool resourceRepair(Resource* resource, float amount);
// It or a system above it is online, or was when it was hit. Its own `online` doesn't count.
bool resourceHasLiveAncestor(const Resource* resource);

// Repair handlers, which the game doesn't call: a small step whenever the repair time has passed.
bool repairDefault(Resource* resource);
bool repairLife(Resource* lifeSupport);
bool repairShields(Resource* shields);
