// Orders for AI ships, and teams.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8199, "op_AICommandWith3Arg", 4, none},   {0x819A, "op_AICommandWith4Arg", 5, none},
    {0x819B, "op_AICommandWith5Arg", 6, none},   {0x819C, "op_AICommandWith6Arg", 7, none},
    {0x819D, "op_AICommandWith7Arg", 8, none},   {0x819E, "op_AICommandWith8Arg", 9, none},
    {0x819F, "op_AICommandWith9Arg", 10, none},  {0x81A0, "op_AICommandWith10Arg", 11, none},
    {0x81A1, "op_AICommandWith11Arg", 12, none}, {0x81A2, "op_AICommandWith12Arg", 13, none},
    {0x81A3, "op_AICommandWith13Arg", 14, none}, {0x81A4, "op_AICommandWith14Arg", 15, none},
    {0x81A5, "op_AICommandWith15Arg", 16, none}, {0x8197, "op_AICommandWith1Arg", 2, none},
    {0x8198, "op_AICommandWith2Arg", 3, none},   {0x81A6, "op_AICommandWith16Arg", 17, none},
    {0x8213, "shipGetJamTeam", 1, result},       {0x8214, "shipSetJamTeam", 2, none},
    {0x8224, "setTeamRelationship", 3, none},    {0x8225, "getTeamRelationship", 2, result},
    {0x824C, "setNeutralTeam", 1, none},         {0x8252, "setEnemyTeam", 1, none},
    {0x8254, "initSystemAllowance", 1, none},    {0x8255, "setSystemAllowance", 2, none},
};

}  // namespace

std::span<const BuiltinRow> orderBuiltins() { return rows; }
