#include "game/hud/verbal/comm.h"

#include "base/text.h"
#include "game/ai/combat/fighters.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/creworders.h"
#include "game/core/debug.h"
#include "game/hud/multidisplay.h"
#include "game/hud/verbal/fleetcommander.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/text/langstring.h"

#include <algorithm>

namespace {

// --- Hails --------------------------------------------------------------------------------------

void verbalEngageComm() {
    if (const Ship* const player = shipGetPlayer(); player && player->comm)
        resourceEngage(player->comm);
}

VerbalClip hail(Ship& ship, Ship* other) {
    if (!verbalCanHail(&ship, other)) return refuse("They don't answer, Captain.", "ncomm00");
    if (!verbalIsUsable(ship.comm)) return refuse("Our communications are wrecked.");
    shipSetCommSelection(&ship, {.ship = other, .object = nullptr});
    eventAdd(verbalEngageComm, 0);
    return {};
}

VerbalClip verbalHailTarget(Ship& ship) { return hail(ship, shipTargetShip(&ship)); }
VerbalClip verbalHailFleetCommander(Ship& ship) { return hail(ship, verbalGetFleetCommander()); }

// --- Escorts ------------------------------------------------------------------------------------

using Escorts = std::vector<Ref<Ship>>;

enum class About { nobody, target, enemy, prize };

struct WingOrder {
    const char* text;
    bool (*give)(Ship* wingman);
    VerbalClip toOne, toAll;
    FighterOrder launchWith;
    About about = About::nobody;
};
constexpr WingOrder wingOrders[] = {
    {"Break and attack", shipOrderWingmanBreakAndAttack, "vcomm17", "vcomm09",
     fighterBreakAndAttack},
    {"Attack my target", shipOrderWingmanAttackLeaderTarget, "vcomm18", "vcomm10", fighterAttack,
     About::enemy},
    {"Capture my target", shipOrderWingmanCaptureLeaderTarget, "vcomm19", "vcomm11", fighterCapture,
     About::prize},
    {"Form up", shipOrderWingmanRemainInFormation, "vcomm20", "vcomm12", fighterFormUp},
    {"Defend my target", shipOrderWingmanDefendLeaderTarget, "vcomm22", "vcomm14", fighterDefend,
     About::target},
    {"Cease fire", shipOrderWingmanCeasefire, "vcomm23", "vcomm15", fighterFormUp},
};

// Why none of them can carry out the order; null when one can. An escort attacks whomever it is
// sent against, also one of us. Who is still to be launched looks for a target.
const char* whyNot(const Ship& ship, About about, const Escorts& escorts, bool areOut = true) {
    if (about == About::nobody) return nullptr;
    const Ship* const target = shipTargetShip(&ship);
    const auto canCapture = [target](const Ref<Ship>& escort) {
        return shipWingmanCanCapture(escort.get(), target);
    };
    if (about == About::prize && std::ranges::none_of(escorts, canCapture))
        return "They can't send any marines.";
    if (!target) return areOut ? verbalNoTarget : nullptr;
    if (about == About::target) return nullptr;
    if (shipIsFriendlyToPlayer(target)) return "They are on our side.";
    return about == About::prize && target->flags2.has(ShipState2::unboardable)
               ? "What are you doing?  You can't board that!"
               : nullptr;
}

// A copy: an order may change the list.
Escorts escortsOf(const Ship& ship) {
    Escorts escorts = ship.wingmen;
    std::erase_if(escorts, [](const Ref<Ship>& escort) { return !escort; });
    return escorts;
}

VerbalClip orderAllEscorts(Ship& ship, const WingOrder& what) {
    for (const Ref<Ship>& escort : escortsOf(ship))
        if (escort) what.give(escort.get());
    return what.toAll;
}

VerbalMenu wingMenu(const Ship& ship, const Escorts& escorts,
                    const std::function<VerbalClip(Ship&, const WingOrder&)>& give,
                    bool areOut = true) {
    VerbalMenu menu;
    for (const WingOrder& what : wingOrders) {
        const char* const reason = whyNot(ship, what.about, escorts, areOut);
        menu.push_back(order(what.text, [give, &what](Ship& player) { return give(player, what); })
                           .when(!reason)
                           .orTell(reason));
    }
    return menu;
}

VerbalMenuItem escortItem(const Ref<Ship>& escort) {
    const auto give = [escort](Ship& ship, const WingOrder& what) {
        if (escort && std::ranges::count(ship.wingmen, escort)) what.give(escort.get());
        return what.toOne;
    };
    return submenu("", [=](Ship& ship) { return wingMenu(ship, {escort}, give); })
        .named(escort->name);
}

// --- Fighters -----------------------------------------------------------------------------------

constexpr int mostLaunched = 5;  // by one order

bool isAlive(const Ref<Ship>& fighter) { return shipIsValid(fighter.get()); }

bool hasFightersOut(const Ship& carrier) {
    return std::ranges::any_of(carrier.fighters, [](const Ref<Ship>& fighter) {
        return isAlive(fighter) && !fighter->flags.has(ShipState::hidden);
    });
}

// Once they are out, they are among the escorts.
VerbalClip orderFighters(Ship& carrier, const WingOrder& what) {
    if (hasFightersOut(carrier)) {
        orderAllEscorts(carrier, what);
        return {};
    }
    for (int slot = 0, left = mostLaunched; slot < std::ssize(carrier.fighters) && left; ++slot) {
        if (!isAlive(carrier.fighters[static_cast<size_t>(slot)])) continue;
        debugPrint("Launching a fighter...\n");
        launchFighter(&carrier, slot, what.launchWith, shipTargetShip(&carrier));
        --left;
    }
    return {};
}

void recallFighters(Ship* carrier) {
    for (int slot = 0; slot < std::ssize(carrier->fighters); ++slot) {
        debugPrint("Retrieving fighter...\n");
        retrieveFighter(carrier, slot);
    }
}

VerbalMenu fighterMenu(Ship& ship) {
    const bool areOut = hasFightersOut(ship);
    const bool areNear = std::ranges::any_of(ship.fighters, [&ship](const Ref<Ship>& fighter) {
        return isAlive(fighter) && shipsInSamePlace(fighter.get(), &ship);
    });
    // Those who are launched without a target look for one.
    VerbalMenu menu =
        wingMenu(ship, areOut ? escortsOf(ship) : ship.fighters, orderFighters, areOut);
    menu.push_back(order("Return to base", silently<recallFighters>)
                       .when(areOut && areNear)
                       .orTell(areOut ? "Our fighters are in another star system."
                                      : "Our fighters are in their bays."));
    return menu;
}

VerbalMenu verbalBuildEscortMenu(Ship& ship) {
    VerbalMenu menu;
    for (const Ref<Ship>& escort : escortsOf(ship))
        if (menu.size() < verbalMenuSize) menu.push_back(escortItem(escort));
    while (menu.size() < verbalMenuSize)
        menu.push_back(submenu("", [](Ship&) { return VerbalMenu(); })
                           .named(textFormat("%s %zu", langTranslate("Escort"), menu.size() + 1))
                           .when(false)
                           .orTell("We have no such escort."));
    if (!ship.fighters.empty())
        menu.back() = submenu("Fighter Squadron", fighterMenu)
                          .when(std::ranges::any_of(ship.fighters, isAlive))
                          .orTell("We have lost our fighters.");
    return menu;
}

VerbalClip showObjectives(Ship& ship) {
    hudReportObjectives(ship);
    return {};
}

}  // namespace

VerbalMenu verbalBuildCommMenu(Ship& ship) {
    constexpr const char* noEscorts = "We have no escorts.";
    const bool hasEscorts = !escortsOf(ship).empty();
    const bool hasFighters = std::ranges::any_of(ship.fighters, isAlive);
    return {
        order("Hail Targeted Vessel", verbalHailTarget)
            .when(shipTargetShip(&ship))
            .orTell(verbalNoTarget),
        submenu("Order Escort", verbalBuildEscortMenu)
            .when(hasEscorts || !ship.fighters.empty())
            .orTell(noEscorts),
        // Fighters are among them once they are out. In their bays nobody would hear it.
        submenu("Order All Escorts",
                [](Ship& player) { return wingMenu(player, escortsOf(player), orderAllEscorts); })
            .when(hasEscorts)
            .orTell(hasFighters ? "Our fighters are in their bays: 3 2 9 launches them."
                                : noEscorts),
        order("", verbalHailFleetCommander)
            .named(verbalFleetCommanderText())
            .when(verbalGetFleetCommander())
            .orTell("No fleet commander is here."),
        order("Mission Objectives", showObjectives),
    };
}

bool verbalCanHail(const Ship* ship, const Ship* other) {
    const CommList* const list = shipGetCommList(ship);
    return list && other && std::ranges::any_of(list->entries, [other](const CommEntry& entry) {
               return entry.ship == other;
           });
}
