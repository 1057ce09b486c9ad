// Prints docs/orders.md: a line for each word by which scripts give orders.
#include "game/ai/order/commands.h"

#include <iostream>

namespace {

constexpr const char* head = R"(# What scripts can order

Made from the table in `src/game/ai/order/scriptwords.cpp`: `tools/dev/build Release list-orders`, then `build-release/list-orders > docs/orders.md`.

    op_AICommandWith4Arg("goto", ship, 0, 0, 14000)

Words count in any letter case. An argument is a ship (S), an integer (I), a number (N) or a text (T); a point, an offset and a direction are three numbers. The first ship gets the order, and the line tells of the arguments after it. Always pass all of them: one that is left out keeps the value that an earlier order had there.

Nothing that is wrong with an order stops the script. An unknown word does nothing, and neither does an order about a ship that is gone, unless its line says what no ship means. `shipGetAIPlanName` tells what a ship is doing. An order that "only shoots" leaves the helm to whoever has it. One that moves a ship takes the helm of the player's, too, until it is over or you order `off`.

**After `goto`, `GoAroundEnemiesTo`, `LeaveTerrain`, `TractorAndGoToPoint` or a warp, a ship does nothing more: it doesn't even shoot back.** What you order while it is in warp is lost. So give the next order when the plan has ended:

    addEventHandlerToShip(raider, "SetAIPlanDoneCallback", arrived)
    op_AICommandWith4Arg("WarpToLocationInSameSystem", raider, 0, 300000, 0)

    critical proc arrived(plan) {
        if plan == "WarpToLocationInSameSystemPlan" { op_AICommandWith2Arg("attack", raider, player) }
    }

The procedure also hears of a plan that another order has just replaced, so look at the name: after `goto` it is `GoToPlan`, `shipGetAIPlanName` tells the others, and letter case counts.

| word | arguments | what it does |
|---|---|---|
)";

}  // namespace

int main() {
    std::cout << head;
    for (const auto& [word, arguments, about] : scriptAICommandWords())
        std::cout << "| `" << word << "` | " << arguments << " | " << about << " |\n";
}
