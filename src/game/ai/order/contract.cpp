#include "game/ai/order/contract.h"

#include "game/core/debug.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"

namespace {

bool takesOrders(const RShipAI* agent) {
    return agent && !agent->isDismissed() && shipIsValid(agent->ship) &&
           !shipIsBeingDeleted(agent->ship);
}

}  // namespace

RShipAI* agentForOrder(Ship* ship) {
    return shipIsValid(ship) && !shipIsBeingDeleted(ship) ? GetOrMakeShipAI(ship) : nullptr;
}

const char* nameOf(const RShipAI* agent) { return agent ? agent->GetName() : ""; }

const char* nameOf(const Ship* ship) { return ship ? ship->name.c_str() : ""; }

bool admitOrder(const RShipAI* agent, const char* text) {
    debugPrint(text, nameOf(agent));
    return takesOrders(agent);
}

bool admitOrderAbout(const RShipAI* agent, const Ship* other, const char* text, Self self) {
    debugPrint(text, nameOf(agent), nameOf(other));
    return takesOrders(agent) && shipIsValid(other) &&
           (self == Self::allowed || other != agent->ship);
}

bool giveOrder(RShipAI* agent, Plan plan) {
    agent->givePlan(std::move(plan), {AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
    return true;
}

bool giveOrderAgainst(RShipAI* agent, Ship* enemy, Plan plan) {
    agent->tellToAttackWith(plan, enemy);
    return giveOrder(agent, std::move(plan));
}

bool giveShootingOrder(RShipAI* agent, Plan plan) {
    agent->givePlan(std::move(plan), AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP);
    return true;
}
