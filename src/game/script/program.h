// A running script: its code, its two stacks of values, its texts.
//
// A value is a 32-bit payload with a 16-bit tag on top of it. Builtins pop their arguments last
// first, each as tag and payload, and push a result as payload and tag.
#pragma once

#include "base/flags.h"
#include "game/names.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum class ProgramFlag : uint16_t {
    exited = 0x0001,
    listed = 0x0002,
    failed = 0x0004,
    halted = 0x0008,
    waiting = 0x0010,         // on waitPredicate
    waitingForCall = 0x0020,  // also while one of its builtins runs a loop of its own
    returned = 0x0040,
    critical = 0x0080,
    waitingForChild = 0x0100,
};

enum ScriptTag : uint16_t {
    tagInt = 0xC001,
    tagFloat = 0xA001,
    tagStaticString = 0x9001,
    tagDynamicString = 0x9801,
};

struct ScriptProgram {
    std::string name;
    std::vector<uint8_t> code;  // the whole file; the procedure table in it is rewritten
    ScriptProgram* parent = nullptr;
    ScriptProgram* child = nullptr;
    int32_t pc = 0, frameBase = -1, globalBase = -1;
    std::vector<uint8_t> dataStack, returnStack;
    uint32_t dataTop = 0, returnTop = 0;
    std::vector<uint8_t> dynamicStrings;
    uint32_t waitUntil = 0, waitStart = 0, startTime = UINT32_MAX;
    std::function<int(ScriptProgram&)> waitPredicate;
    Flags<ProgramFlag> flags;
    uint16_t opcode = 0;
    int32_t selectedWindow = 0;
    bool killed = false;
};

ScriptProgram* interpretLoadProgram(std::string_view fileName);  // null when it can't be read
void interpretFreeProgram(ScriptProgram* program);
int interpretFindProcedure(const ScriptProgram* program, std::string_view name);  // or -1
std::string interpretProcedureName(const ScriptProgram* program, int procedure);
std::string interpretProcedureAt(const ScriptProgram* program, int address);

void pushShortStack(ScriptProgram* program, uint16_t value);
void pushLongStack(ScriptProgram* program, uint32_t value);
uint16_t popShortStack(ScriptProgram* program);
uint32_t popLongStack(ScriptProgram* program);
// The text of a string value; null for any other. Valid until the program gets its next text.
const char* interpretGetString(const ScriptProgram* program, uint16_t tag, uint32_t payload);
uint32_t interpretAddString(ScriptProgram* program, std::string_view text);  // for tagDynamicString
