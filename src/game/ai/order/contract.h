// What all orders have in common.
//
// An order takes a ship's agent, tells whether it was taken, and mostly replaces the agent's plan
// graph. A refused one changes nothing. No order is taken by a ship that is being deleted, and
// none about another ship that is missing or dead, unless it says what "no ship" means.
#pragma once

#include "game/ai/agent/shipai.h"

RShipAI* agentForOrder(Ship* ship);  // makes it if need be; null for a ship that is gone
const char* nameOf(const RShipAI* agent);
const char* nameOf(const Ship* ship);

// Whether the order is taken. The text is a literal for the debug output, with "%s" for the own
// ship and then for the other.
enum class Self { refused, allowed };
bool admitOrder(const RShipAI* agent, const char* text = "");
bool admitOrderAbout(const RShipAI* agent, const Ship* other, const char* text = "",
                     Self self = Self::refused);

// All return true.
bool giveOrder(RShipAI* agent, Plan plan);
bool giveOrderAgainst(RShipAI* agent, Ship* enemy, Plan plan);  // whatever its team
bool giveShootingOrder(RShipAI* agent, Plan plan);  // the helm stays with whoever has it
