// A ship's state, rates, target and tractor beam.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80DB, "validShipHandle", 1, result},
    {0x80E0, "shipGetName", 1, result},
    {0x80E1, "getShipRate", 2, result},
    {0x80E2, "setShipRate", 3, none},
    {0x80E3, "blowShipUp", 1, none},
    {0x80EB, "manualtractoron", 2, none},
    {0x80EC, "manualtractoroff", 1, none},
    {0x80ED, "isTractoring", 1, result},
    {0x80EE, "isTractored", 1, result},
    {0x8109, "getPrimaryName", 1, result},
    {0x810A, "getSecondaryName", 1, result},
    {0x811A, "shipGetAlertStatus", 1, result},
    {0x811B, "shipSetAlertStatus", 2, none},
    {0x811C, "shipSetIdentified", 2, none},
    {0x811D, "shipalerthandler", 1, none},
    {0x811E, "shipsetfriendly", 2, none},
    {0x8125, "shipsethidden", 2, none},
    {0x8126, "shipsetscan", 2, none},
    {0x813E, "shipsetunscannable", 2, none},
    {0x8142, "validHandle", 1, result},
    {0x8146, "shipgetsubtargetstr", 1, result},
    {0x814E, "shipsettarget", 2, none},
    {0x8150, "shipgettarget", 1, result},
    {0x8161, "shipgetarmorrating", 1, result},
    {0x8162, "shipsetarmorrating", 2, none},
    {0x818A, "shipsetbridgeview", 2, none},
    {0x81B9, "getShipName", 1, result},
    {0x81BA, "shipGetAIPlanName", 1, result},
    {0x81C1, "shipSetInvulnerable", 2, none},
    {0x81C5, "shipIsEnemyOfMine", 2, result},
    {0x81C6, "getNearestEnemy", 1, result},
    {0x81F4, "shipIsFriendly", 1, result},
    {0x81FD, "shipHulkifyShip", 2, none},
    {0x8211, "setHudNameColor", 2, none},
    {0x821C, "setHudNameColor2", 2, none},
    {0x8239, "getShipClass", 1, result},
    {0x823E, "makeUncapturable", 1, result},
    {0x823F, "shipMakeSilent", 2, none},
    {0x8241, "shipSetCargo", 2, none},
    {0x8242, "shipGetCargo", 1, result},
    {0x8247, "shipGetOrientationString", 1, result},
};

}  // namespace

std::span<const BuiltinRow> stateBuiltins() { return rows; }
