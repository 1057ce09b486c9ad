// What the AI's sharing out of power is made of: grants from a budget.
//
// A grant sets a system's request and gives it the next priorities, so that the power pass serves
// the systems in the order of their grants. Each takes a missing system, and tells whether it has
// granted anything. Switching a system on may run a script, and that may delete the ship.
#pragma once

#include "game/names.h"

struct PowerBudget {
    double left = 0;
    double reserved = 0;  // of it, for the minimum of systems that run and have no grant yet
    int counter = -1;     // the last priority that was given
    bool enforce = true;  // false in a preview, which may overdraw and changes no system
};

double resourceLeastPower(const Resource* resource);  // never below 0

// What it needs to work; and it is switched on. One that the cloak blocks isn't charged for.
bool powerGrantMinimum(Resource* resource, PowerBudget& budget);
// The minimum, even if it has had one, and then up to the target, or down to it.
bool powerGrantUpTo(Resource* resource, PowerBudget& budget, double target);
// Up to the target, for a system that has had its minimum. It leaves the others theirs.
bool powerGrantExtra(Resource* resource, PowerBudget& budget, double target);
bool powerGrantRest(Resource* resource, PowerBudget& budget);  // that, up to its full power
bool resourceGrantExtraIfFunctional(Resource* resource, PowerBudget& budget);
// Raises the request from what is left, at the priorities that it has.
void resourceTopUpRequest(Resource* resource, PowerBudget& budget, double target);

void resourceTreeResetPriority(Resource* resource);
void shipResetPowerPriorities(Ship* ship);  // all are served last
// For the minimum of all systems that are on and have no grant since the reset.
double shipPowerToRun(const Ship* ship);
// Systems that are on without a grant live on what is left: the cheapest get their minimum first.
// If they asked for more than there is, all would get too little, and fail together.
void shipServeUngranted(Ship* ship, PowerBudget& budget);
