// When a ship's AI flees and when it attacks: the "FleeWhen" and "AttackWhen" lines of its
// definition. They compare the efficiencies of its systems, operands before their operator:
//
//     begin / Hull < 0.3 / Life_Support <= 0.5 / or / end
#pragma once

#include "game/ai/core/process.h"

#include <memory>
#include <string_view>
#include <vector>

struct RInstruction {
    enum class Op { atLeast, atMost, above, below, equal, both, either };

    Op op{};
    Ref<Resource> resource;  // for the comparisons
    double value = 0;
};

struct ConditionBlock {
    enum class State { open, complete, faulty };

    bool Evaluate() const;  // false unless it is complete
    void Print() const;

    const Ship* ship = nullptr;
    std::vector<RInstruction> instructions;
    size_t operands = 0;  // that the instructions leave
    State state = State::open;
};

// False for a line that makes no sense, which is left out.
bool ParseConditionLine(Ship* ship, std::shared_ptr<ConditionBlock>& block, std::string_view line);
void shipFreeConditionTrees(Ship* ship);

bool shipFleeConditionHolds(const Ship* ship);
bool shipAttackConditionHolds(const Ship* ship);

// Has the planner choose anew when a condition holds that the running plan doesn't follow.
ProcessPtr MonitorFleeAndAttackConditions();
