// All builtins, one row each: the opcode, the name under which scripts call it, how many values it
// takes, whether it leaves a result, its handler, and its line for docs/builtins.md.
//
//     {0x8132, "pausegame", 1, none, pauseGame, "(on) stops the game, or lets it go on"},
//
// The rows stand in the files of their families. The dispatcher pops the arguments, and pushes what
// the handler gave, or int 0. The assembler of scripts reads the rows too.
#pragma once

#include "game/builtin/arguments.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

enum class Gives { none, result };
constexpr int countOnTop = -1;  // any number of arguments

struct BuiltinRow {
    uint16_t opcode;
    std::string_view name;  // a literal; empty for reserved ones
    int arguments;
    Gives gives;
    void (*handler)(const Arguments&) = nullptr;
    std::string_view about = {};
};

// Opcodes from the first to the last are the builtins'. Each belongs to one row.
constexpr uint16_t firstBuiltin = 0x804C, lastBuiltin = 0x8265;

std::span<const BuiltinRow> builtinTable();  // in the order of their opcodes
std::string builtinTableFault();             // a row whose opcode doesn't fit; stops the build
// The builtin that an instruction calls, or null. The interpreter doesn't look at all of its bits.
const BuiltinRow* builtinFind(uint16_t instruction);

struct BuiltinFamily {
    std::string_view name;
    std::span<const BuiltinRow> (*rows)();
};
std::span<const BuiltinFamily> builtinFamilies();

std::span<const BuiltinRow> controlBuiltins();
std::span<const BuiltinRow> creationBuiltins();
std::span<const BuiltinRow> crewBuiltins();
std::span<const BuiltinRow> dialogBuiltins();
std::span<const BuiltinRow> hailBuiltins();
std::span<const BuiltinRow> handlerBuiltins();
std::span<const BuiltinRow> hudBuiltins();
std::span<const BuiltinRow> inputBuiltins();
std::span<const BuiltinRow> mediaBuiltins();
std::span<const BuiltinRow> messageBuiltins();
std::span<const BuiltinRow> missionBuiltins();
std::span<const BuiltinRow> motionBuiltins();
std::span<const BuiltinRow> musicBuiltins();
std::span<const BuiltinRow> networkBuiltins();
std::span<const BuiltinRow> orderBuiltins();
std::span<const BuiltinRow> regionBuiltins();
std::span<const BuiltinRow> reservedBuiltins();
std::span<const BuiltinRow> searchBuiltins();
std::span<const BuiltinRow> soundBuiltins();
std::span<const BuiltinRow> stateBuiltins();
std::span<const BuiltinRow> statisticsBuiltins();
std::span<const BuiltinRow> systemBuiltins();
std::span<const BuiltinRow> textBuiltins();
std::span<const BuiltinRow> warpBuiltins();
std::span<const BuiltinRow> windowBuiltins();
