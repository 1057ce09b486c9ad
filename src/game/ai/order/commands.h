// Orders by name. Scripts have one table of words, a ship's agent another.
#pragma once

#include "game/ai/core/agent.h"

#include <span>
#include <string>
#include <string_view>

struct ScriptValue;

// A word of the agent's table, as game code gives it. The result is mostly that of its order.
bool IssueAICommand(Ship* ship, std::string_view word, const CommandArgument& argument = {});

// A word of the scripts' table. Nothing that is wrong with it reaches the script: an unknown word
// does nothing, and an argument of the wrong type is none, or 0. Arguments that the word takes and
// the script leaves out are those of earlier commands.
void processAICommand(const ScriptProgram* program, std::string_view word,
                      std::span<const ScriptValue> arguments);

// One letter for each argument: Ship, Integer, Number, Text.
struct ScriptWordInfo {
    std::string_view word;
    std::string arguments;
    std::string_view about;
};
std::vector<ScriptWordInfo> scriptAICommandWords();
