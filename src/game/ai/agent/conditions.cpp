#include "game/ai/agent/conditions.h"

#include "base/text.h"
#include "game/ai/agent/shipprocess.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"

#include <algorithm>

namespace {

using Op = RInstruction::Op;
using State = ConditionBlock::State;

constexpr size_t mostOperands = 32;

struct Operator {
    const char* text;
    Op op;
};
constexpr Operator comparisons[] = {{">=", Op::atLeast}, {"<=", Op::atMost}, {">", Op::above},
                                    {"<", Op::below},    {"==", Op::equal},  {"=", Op::equal}};

bool compare(const RInstruction& instruction) {
    if (!instruction.resource) return false;
    const double efficiency = instruction.resource->efficiency;
    switch (instruction.op) {
        case Op::atLeast:
            return efficiency >= instruction.value;
        case Op::atMost:
            return efficiency <= instruction.value;
        case Op::above:
            return efficiency > instruction.value;
        case Op::below:
            return efficiency < instruction.value;
        default:
            return efficiency == instruction.value;
    }
}

std::string takeWord(std::string_view& line) {
    line = textTrim(line);
    const std::string_view word = line.substr(0, line.find_first_of(" \t"));
    line.remove_prefix(word.size());
    return std::string(word);
}

std::optional<float> leadingNumber(std::string_view word) {
    word = textBareNumber(word);
    float value = 0;
    const auto result = std::from_chars(word.data(), word.data() + word.size(), value);
    if (result.ec != std::errc() || !std::isfinite(value)) return {};
    return value;
}

bool isOpen(const std::shared_ptr<ConditionBlock>& block, int caseNumber) {
    if (block && block->state == State::open) return true;
    debugPrint("(%d) AI instruction pointer unexpectedly 0!\n", caseNumber);
    return false;
}

bool addComparison(ConditionBlock& block, std::string system, const std::string& sign,
                   float value) {
    const char* shipName = block.ship->name.c_str();
    std::ranges::replace(system, '_', ' ');
    Resource* resource = shipFindResource(block.ship, system);
    const auto found = std::ranges::find(comparisons, sign, &Operator::text);
    if (!resource) {
        debugPrint("Resource/system %s not found for %s's flee condition\n", system.c_str(),
                   shipName);
    } else if (found == std::end(comparisons)) {
        debugPrint("Operation %s not recognized for %s's flee condition\n", sign.c_str(), shipName);
    } else if (block.operands < mostOperands) {
        block.instructions.push_back({found->op, resource, value});
        ++block.operands;
        return true;
    }
    return false;
}

bool addJunction(ConditionBlock& block, Op op) {
    if (block.operands < 2) {
        debugPrint("Error : instruction stack for %s has < 2 entries for operation %d\n",
                   block.ship->name.c_str(), op == Op::either);
        return false;
    }
    block.instructions.push_back({op, {}, 0});
    --block.operands;
    return true;
}

bool close(ConditionBlock& block) {
    const char* shipName = block.ship->name.c_str();
    block.state = block.operands == 1 ? State::complete : State::faulty;
    if (block.operands == 0)
        debugPrint("Instruction stack empty at end of parsing for ship %s\n", shipName);
    if (block.operands > 1)
        debugPrint("Instruction stack has > 1 entries at end of parsing for ship %s\n", shipName);
    return block.state == State::complete;
}

}  // namespace

bool ConditionBlock::Evaluate() const {
    if (state != State::complete) return false;
    std::array<bool, mostOperands> stack{};
    size_t top = 0;
    for (const RInstruction& instruction : instructions) {
        if (instruction.op < Op::both) {
            stack[top++] = compare(instruction);
            continue;
        }
        const bool right = stack[--top];
        bool& left = stack[top - 1];
        left = instruction.op == Op::both ? left && right : left || right;
    }
    return stack[0];
}

void ConditionBlock::Print() const {
    debugPrint("--- Condition of %s ---\n", ship->name.c_str());
    for (const RInstruction& instruction : instructions) {
        if (instruction.op >= Op::both)
            debugPrint("%s\n", instruction.op == Op::both ? "and" : "or");
        else if (instruction.resource)
            debugPrint("  %s %s %f\n", instruction.resource->name.c_str(),
                       comparisons[size_t(instruction.op)].text, instruction.value);
    }
}

bool ParseConditionLine(Ship* ship, std::shared_ptr<ConditionBlock>& block, std::string_view line) {
    const std::string word = takeWord(line);
    const std::string sign = takeWord(line);
    if (const auto value = leadingNumber(takeWord(line)))
        return isOpen(block, 1) && addComparison(*block, word, sign, *value);
    if (textEqualNoCase(word, "and")) return isOpen(block, 3) && addJunction(*block, Op::both);
    if (textEqualNoCase(word, "or")) return isOpen(block, 4) && addJunction(*block, Op::either);
    if (textEqualNoCase(word, "end")) return isOpen(block, 2) && close(*block);
    if (!textEqualNoCase(word, "begin")) return false;
    if (block) debugPrint("(1) AI instruction pointer unexpectedly NONZERO!\n");
    block = std::make_shared<ConditionBlock>();
    block->ship = ship;
    return true;
}

void shipFreeConditionTrees(Ship* ship) {
    ship->fleeConditions.reset();
    ship->attackConditions.reset();
}

bool shipFleeConditionHolds(const Ship* ship) {
    return ship->fleeConditions && ship->fleeConditions->Evaluate();
}

bool shipAttackConditionHolds(const Ship* ship) {
    return ship->attackConditions && ship->attackConditions->Evaluate();
}

ProcessPtr MonitorFleeAndAttackConditions() {
    return shipProcess("MonitorFleeAndAttackConditions", {}, {}, [](const ShipStep& step) {
        const bool attack = shipAttackConditionHolds(step.ship);
        const bool flee = shipFleeConditionHolds(step.ship);
        const bool followed = (attack && step.agent.mode.has(AgentMode::attacking)) ||
                              (flee && step.agent.mode.has(AgentMode::fleeing));
        if ((attack || flee) && !followed) {
            step.agent.SendPlannerMessage(PM_RESTART);
            debugPrint("%s mode/conditions triggered.\n", attack ? "Attack" : "Flee");
        }
        return Status::running;
    });
}
