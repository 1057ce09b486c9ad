// The short way to write a process or a leaf plan for a ship's agent.
//
//     ProcessPtr RWithinRange(ShipCell other, NumberCell range) {
//         return shipProcess("RWithinRange", {other, range}, {}, [=](const ShipStep& step) {
//             return succeedWhen(other.get() && shipDistance(step.ship, other.get()) <
//             range.get());
//         });
//     }
//
// What a process remembers are the captures of a mutable lambda. A reset doesn't clear them: set
// them up in the first step.
#pragma once

#include "game/ai/agent/shipai.h"
#include "game/ai/motion/steering.h"

struct ShipStep {
    RShipAI& agent;
    Ship* ship;  // always valid
    double dt;   // never 0
    bool first;
};

using ShipStepFunction = std::function<Status(const ShipStep&)>;
// Called when a process that has made a step is freed, unless its ship is going.
using ShipReleaseFunction = std::function<void(RShipAI&)>;

ProcessPtr shipProcess(const char* name, RRSVarList in, RRSVarList out, ShipStepFunction step,
                       ShipReleaseFunction onRelease = {});

// For the processes that steer: writes the own position and forward axis, and goes on running.
// It is what they do while the ship that they steer by is gone.
Status holdCourse(const Ship* ship, const VectorCell& point, const VectorCell& heading);

// A leaf whose tree is built each time that the walk reaches it.
Plan shipPlan(std::string_view name, std::function<ProcessPtr(RShipAI&)> build);
inline RShipAI& shipAgentOf(const RPlan& plan) { return static_cast<RShipAI&>(*plan.agent()); }
