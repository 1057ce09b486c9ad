// Warping, and moving between star systems.
#include "game/builtin/table.h"
#include "game/ship/life/breakdown.h"

#include "game/script/procref.h"
#include "game/weapon/effects/warpflash.h"

namespace {

void prewarp(const Arguments& arguments) {
    warpSetPrewarpHandler(arguments.procedure(1, "Invalid arg 1 to prewarp"));
}

void setWarpComplete(const Arguments& arguments) {
    warpSetCompleteHandler(arguments.procedure(1, "Invalid arg 1 to setwarpcomplete"));
}

void setWarpSuccess(const Arguments& arguments) {
    warpSetSuccessHandler(arguments.procedure(1, "Invalid arg 1 to setwarpsuccess"));
}

void breachCore(const Arguments& arguments) {
    const bool countdown = arguments.numberedInt(3) != 0;
    const float delay = arguments.fraction(2);
    shipStartCoreBreach(arguments.numberedShip(1), countdown, delay);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80D0, "warp", 4, none},
    {0x8104, "getWarpTargetName", 1, result},
    {0x8105, "setwarptarget", 3, none},
    {0x8106, "setWarpName", 3, none},
    {0x8107, "getWarpQSSName", 9, result},
    {0x8108, "setWarpQSS", 11, none},
    {0x810E, "moveto", 3, none},
    {0x810F, "movetoQSS", 11, none},
    {0x8110, "movetowarptarget", 3, none},
    {0x811F, "getWarpTargetPlanet", 1, result},
    {0x8129, "shipgetwarpname", 1, result},
    {0x812D, "setwarpsuccess", 1, none, setWarpSuccess, "(procedure) is kept, but never called"},
    {0x812E, "setWarpPositionOffset", 5, none},
    {0x812F, "setWarpPositionBetween", 4, none},
    {0x8130, "setwarpposition", 4, none},
    {0x8134, "shipGetWarpPos", 2, result},
    {0x8139, "setwarpcomplete", 1, none, setWarpComplete, "(procedure) is called with the ship when a warp is over"},
    {0x813A, "getSystemName", 1, result},
    {0x813F, "prewarp", 1, none, prewarp, "(procedure) is asked with the ship before each warp; any result but an int other than 0 forbids it"},
    {0x8149, "warpto", 3, none},
    {0x816E, "warpaddsys", 1, none},
    {0x816F, "warpQuerySys", 1, result},
    {0x8170, "warpdelsys", 1, none},
    {0x8171, "warpclearsys", 0, none},
    {0x81B7, "SetDefaultWarpLocation", 5, none},
    {0x81F5, "shipWarpCoreBreach", 3, none, breachCore,
     "(ship, seconds, countdown) it explodes after that time; with countdown 0 its warp drive "
     "fails at once"},
    {0x81FB, "getShipQSS", 3, result},
    {0x8259, "shipSetWarpLoadScreen", 2, none},
};

}  // namespace

std::span<const BuiltinRow> warpBuiltins() { return rows; }
