// A ship's systems.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80D1, "turnon", 2, none},
    {0x80D2, "turnoff", 2, none},
    {0x80E7, "damageShipSys", 3, none},
    {0x80E8, "damageSubSys", 3, none},
    {0x80EA, "getResState", 2, result},
    {0x8116, "modifyResource", 3, none},
    {0x8117, "shipresourcefail", 2, none},
    {0x8118, "getShipResEff", 2, result},
    {0x8137, "shipDisableResource", 2, none},
    {0x8138, "shipEnableResource", 2, none},
    {0x813D, "shipgetresefeff", 2, result},
    {0x817F, "shipgetresflags", 2, result},
    {0x8180, "shipRepairResource", 3, none},
    {0x8195, "throttleResource", 5, none},
    {0x8196, "DoThingToOtherShip", 3, none},
    {0x81A7, "SelectAnimation", 2, none},
    {0x81AF, "shipDestroyResource", 3, none},
    {0x821D, "repairSingleResource", 3, none},
};

}  // namespace

std::span<const BuiltinRow> systemBuiltins() { return rows; }
