// All builtins by opcode: the names under which scripts call them and report errors, how many
// values they take, and whether they leave a result. The assembler of scripts reads it too.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

struct BuiltinRow {
    uint16_t opcode;
    std::string_view name;  // a literal; empty for reserved ones
    int arguments;          // -1: any number, with their count on top
    bool hasResult;
};

std::span<const BuiltinRow> builtinTable();  // in the order of their opcodes
// The builtin that an instruction calls, or null. The interpreter doesn't look at all of its bits.
const BuiltinRow* builtinFind(uint16_t instruction);
