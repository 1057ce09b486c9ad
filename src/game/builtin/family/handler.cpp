// The procedures that run when something happens to a ship.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80C9, "setusehandler", 3, none},
    {0x80CA, "setactivatehandler", 3, none},
    {0x80CB, "reg.solarsystem", 2, none},
    {0x80CC, "reg.solarsystemexit", 2, none},
    {0x80CD, "shipdeathhandler", 2, none},
    {0x80CE, "shipdamagehandler", 2, none},
    {0x80FB, "shipdisablehandler", 2, none},
    {0x813C, "shipdeletehandler", 2, none},
    {0x81FA, "boardedhandler", 2, none},
    {0x81FE, "setverbalhandler", 1, none},
    {0x820B, "clearverbalhandler", 0, none},
    {0x820C, "clearverbalhandler2", 0, none},
    {0x8236, "addEventHandlerToShip", 4, none},
    {0x824F, "addTimeDelayCallback", 2, none},
    {0x8250, "op_deleteTimeDelayCallback", 1, none},
    {0x8251, "deleteAllTimeDelayCallbacks", 0, none},
};

}  // namespace

std::span<const BuiltinRow> handlerBuiltins() { return rows; }
