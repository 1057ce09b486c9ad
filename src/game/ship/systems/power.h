// Who gets how much of the generators' power.
//
// A request has two parts: what the system needs to work at all, and the rest. Each has its own
// priority, from 0, which is served first, to 128. Once a frame the power pass hands the power out,
// and then every system settles whether it is online and engaged, and what it delivers.
#pragma once

#include "game/names.h"

constexpr int lowestPowerPriority = 128;

void resourceSetPowerRequest(Resource* resource, double power);
// Asks for an output, and so for whatever power that takes in each frame.
void resourceSetPowerRequestLocked(Resource* resource, double output);
// 0 is the least that makes it work and 1 all that it can use; below 0 it asks for nothing.
void resourceSetPowerFraction(Resource* resource, double fraction);
void resourceSetPowerFromOutputFraction(Resource* resource, double fraction);
float resourceGetPowerRequest(const Resource* resource);
float resourceGetPowerFraction(const Resource* resource);  // -1: off, or too little to work
float resourceGetWantedPower(const Resource* resource);    // what the next pass would queue

void resourceSetPriorities(Resource* resource, int priority);
void resourceSetPowerLowPriority(Resource* resource, int priority);
void resourceSetAbovePowerLowPriority(Resource* resource, int priority);
int resourceGetPowerLowPriority(const Resource* resource);
int resourceGetAbovePowerLowPriority(const Resource* resource);
// This system and its children are served before all others. Null: none is.
void shipSetPriorityResource(Ship* ship, Resource* resource);

void shipAllocatePower(Ship* ship);  // the power pass
// Whether the generators give enough for it to work, if it and its group are served first.
bool resourceCouldRun(Resource* resource);
// Decides a request to engage at once. A system that is offline refuses it.
void resourceSettleEngagement(Resource* resource);
