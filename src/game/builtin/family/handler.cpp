// The procedures that run when something happens to a ship.
#include "base/state.h"
#include "base/text.h"
#include "game/builtin/registrar.h"
#include "game/builtin/table.h"
#include "game/core/callbacks.h"
#include "game/core/gamestate.h"
#include "game/script/scripthandlers.h"
#include "game/ship/handles.h"
#include "game/ship/life/eventcallbacks.h"
#include "game/ship/life/states.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/lookup.h"
#include "game/world/galaxy/loading.h"

#include <algorithm>

namespace {

struct Handlers {
    std::array<ProcRef, shipEventCount> anyShip;  // for ships without one of their own
};
ProgramState<Handlers> handlers;

std::string invalid(const Arguments& arguments, int number) {
    return textFormat("Invalid arg %d to %s", number, arguments.builtin());
}

// --- The five events of a ship ------------------------------------------------------------------

ScriptArg handleOf(const Ship* ship) { return static_cast<int>(interpretGetShipHandle(ship)); }

// While a mission's world is torn down, a handler would find it half freed.
void tell(ShipEvent event, const Ship* ship, std::vector<ScriptArg> more = {}) {
    if (!mainIsMissionLoaded() || interpretGetShipHandle(ship) == 0) return;
    ProcRef handler = interpretGetShipEventHandler(event, interpretGetShipHandle(ship));
    if (!handler) handler = handlers->anyShip[static_cast<size_t>(event)];
    if (!handler) return;
    more.insert(more.begin(), handleOf(ship));
    interpretCallProcedure(handler.program(), handler.procedure(), more);
}

void ShipDeathCallBack(Ship* ship) { tell(ShipEvent::death, ship); }
void ShipDeleteCallBack(Ship* ship) { tell(ShipEvent::deletion, ship); }
void ShipDisableCallBack(Ship* ship, int value) { tell(ShipEvent::disable, ship, {value}); }
void ShipDamageCallBack(Ship* ship, DamageKind kind, float amount, Ship* attacker) {
    const int points = std::isnan(amount) ? 0 : static_cast<int>(std::clamp(amount, -2e9f, 2e9f));
    tell(ShipEvent::damage, ship, {points, static_cast<int>(kind), handleOf(attacker)});
}
void ShipBoardedCallBack(Ship* ship, Ship* other, int event) {
    tell(ShipEvent::boarded, ship, {handleOf(other), event});
}

template <ShipEvent event>
void bindShipEvent(const Arguments& arguments) {
    const ProcRef handler = arguments.procedure(2, invalid(arguments, 2).c_str());
    if (const uint32_t ship = arguments.handle(1, invalid(arguments, 1).c_str()))
        interpretSetShipEventHandler(event, ship, handler);
    else
        handlers->anyShip[static_cast<size_t>(event)] = handler;
}

// --- A ship's systems and its AI ----------------------------------------------------------------

struct ShipBinding {
    uint32_t handle;
    std::string name;
    int procedure;
};

ShipBinding readBinding(const Arguments& arguments) {
    return {arguments.handle(1, invalid(arguments, 1).c_str()),
            arguments.text(2, invalid(arguments, 2).c_str()),
            arguments.integer(3, invalid(arguments, 3).c_str())};
}

template <bool forUse>
void bindSystem(const Arguments& arguments) {
    const char* const who = forUse ? "setUseHandlerInterpret" : "setActivateHandlerInterpret";
    const auto [handle, name, procedure] = readBinding(arguments);
    if (!(handle & TAG_SHIP)) return interpretError("%s:  wrong tag (!ship).", who);
    if (!interpretHandleInRange(handle)) return interpretError("%s: too few objs.", who);
    Ship* const ship = interpretGetShip(handle);
    if (!ship) return interpretError("%s: invalid ship.", who);
    if (!shipFindResource(ship, name)) return interpretError("%s: resource not valid.", who);
    (forUse ? shipSetResourceUseProgram : shipSetResourceActivateProgram)(
        ship, name, arguments.program(), procedure);
}

void bindAiEvent(const Arguments& arguments) {
    const auto [handle, name, procedure] = readBinding(arguments);
    Ship* const ship = interpretGetShip(handle);
    if (handle && !ship) return interpretError("interpretAddEventHandlerToShip:  Invalid ship.");
    shipBindEventCallback(ship, name, arguments.program(), procedure);
}

// --- Star systems, time and orders --------------------------------------------------------------

template <void (*bind)(std::string_view, ProcRef)>
void bindStarSystem(const Arguments& arguments) {
    const std::string name = arguments.text(1, "Invalid arg 1 to reg.solarsystem");
    bind(name, arguments.procedure(2, "Invalid arg 2 to reg.solarsystem"));
}

void addDelayed(const Arguments& arguments) {
    const float seconds = arguments.fraction(2);
    callbackAdd(arguments.procedure(1, "Invalid arg 1 to op_addTimeDelayCallback"), seconds);
}
void deleteDelayed(const Arguments& arguments) {
    callbackDeleteByKey(arguments.procedure(1, "Invalid arg 1 to op_deleteTimeDelayCallback"));
}
void deleteAllDelayed(const Arguments&) { callbackDeleteAll(); }

void setVerbalHandler(const Arguments& arguments) {
    scriptHandlers().verbalOrder = arguments.procedure(1, "Invalid arg to setverbalhandler");
}
void clearVerbalHandler(const Arguments&) { scriptHandlers().verbalOrder = {}; }

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80C9, "setusehandler", 3, none, bindSystem<true>,
     "(ship, system, procedure) it gets the handle of what the system aims at, and a stage: 1 "
     "before it is used, when a result of 0 forbids it, 2 while it is used, 0 afterwards; guns one "
     "by one, as \"Fwd Phasers 1\""},
    {0x80CA, "setactivatehandler", 3, none, bindSystem<false>,
     "(ship, system, procedure) it gets only a stage: 1 before the system goes on, when a result "
     "of "
     "0 forbids it, 2 once it is on, 0 once it is off"},
    {0x80CB, "reg.solarsystem", 2, none, bindStarSystem<spaceSetSystemEnterScript>,
     "(star system, procedure) runs it when the player has entered"},
    {0x80CC, "reg.solarsystemexit", 2, none, bindStarSystem<spaceSetSystemLeaveScript>,
     "(star system, procedure) runs it before the player leaves"},
    {0x80CD, "shipdeathhandler", 2, none, bindShipEvent<ShipEvent::death>,
     "(ship or 0 for all, procedure) it gets the ship that has died"},
    {0x80CE, "shipdamagehandler", 2, none, bindShipEvent<ShipEvent::damage>,
     "(ship or 0, procedure) it gets ship, amount, kind and attacker; kind: 0 and 1 shots and "
     "blasts, 2 beams and what harms from within, 3 collisions, 4 boarders"},
    {0x80FB, "shipdisablehandler", 2, none, bindShipEvent<ShipEvent::disable>,
     "(ship or 0, procedure) it gets the ship and whether it is disabled"},
    {0x813C, "shipdeletehandler", 2, none, bindShipEvent<ShipEvent::deletion>,
     "(ship or 0, procedure) it gets the ship that is being deleted"},
    {0x81FA, "boardedhandler", 2, none, bindShipEvent<ShipEvent::boarded>,
     "(ship or 0, procedure) it gets the ship, the other one and the event: 0x40000000 boarders "
     "have come, 0x20000000 they are gone, either with 0x10000000 when no others are aboard, "
     "0x80000000 the ship is theirs"},
    {0x81FE, "setverbalhandler", 1, none, setVerbalHandler,
     "(procedure) it gets each order's digits, and forbids the order with 0"},
    {0x820B, "clearverbalhandler", 0, none, clearVerbalHandler, "() all orders are allowed again"},
    {0x820C, "clearverbalhandler2", 0, none, clearVerbalHandler, "() the same"},
    {0x8236, "addEventHandlerToShip", 3, none, bindAiEvent,
     "(ship or 0, event, procedure) at \"SetAIPlanDoneCallback\" it gets the name of the plan that "
     "has ended or was replaced, at \"TerrainEnteredCallback\" and \"TerrainExitedCallback\" that "
     "of the body"},
    {0x824F, "addTimeDelayCallback", 2, none, addDelayed,
     "(procedure, seconds) runs it after so much game time"},
    {0x8250, "op_deleteTimeDelayCallback", 1, none, deleteDelayed, "(procedure) takes that back"},
    {0x8251, "deleteAllTimeDelayCallbacks", 0, none, deleteAllDelayed,
     "() takes back those of all scripts"},
};

}  // namespace

std::span<const BuiltinRow> handlerBuiltins() { return rows; }

void scriptHandlersInstall() {
    shipAddDiedCallback(ShipDeathCallBack);
    shipAddDamageCallback(ShipDamageCallBack);
    shipAddDisableCallback(ShipDisableCallBack);
    shipAddDeleteCallback(ShipDeleteCallBack);
    shipAddBoardedCallback(ShipBoardedCallBack);
}
