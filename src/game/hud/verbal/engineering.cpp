#include "game/hud/verbal/engineering.h"

#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/hud/multidisplay.h"
#include "game/hud/verbal/report.h"
#include "game/hud/verbal/weapons.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/power.h"
#include "game/text/langstring.h"

#include <algorithm>

namespace {

constexpr VerbalSystem damageControl{"DamageControl", "veng00", "veng01", "veng03",
                                     "veng02",        "veng02", "veng03"};

const char* whyUnusable(const Resource* system) {
    return system ? "That system is wrecked." : "This ship has no such system.";
}

// --- Power --------------------------------------------------------------------------------------

VerbalClip verbalSystemOnOff(Ship& ship, const VerbalSystem& system, bool on) {
    if (Resource* const resource = shipFindResource(&ship, system.name)) {
        if (on) shipSetPriorityResource(&ship, resource);
        verbalSwitchResource(resource, on);
    }
    return on ? system.activated : system.deactivated;
}

// In percent of the ship's power; below 0 it is switched off.
VerbalClip verbalSetSystemPower(Ship& ship, const VerbalSystem& system, int percent) {
    Resource* const resource = shipFindResource(&ship, system.name);
    if (!verbalIsUsable(resource)) return refuse(whyUnusable(resource));
    const bool wasOn = resource->has(ResourceFlag::switchedOn);
    VerbalClip answer = wasOn ? system.off : "";
    if (percent < 0) {
        resourceTurnOff(resource);
    } else {
        shipSetPriorityResource(&ship, resource);
        const float before = resourceGetPowerRequest(resource);
        // More than it can use would only be missed elsewhere.
        const float least = resourceGetPowerLow(resource);
        const auto asked = static_cast<float>(percent * shipTotalMaxPower(&ship) / 100);
        const float wanted =
            std::clamp(asked, least, std::max(least, resourceGetPowerHigh(resource)));
        answer = !wasOn            ? system.on
                 : wanted > before ? system.raised
                 : wanted < before ? system.lowered
                 : asked > wanted  ? refuse("It has all the power that it can use.")
                                   : "";
        resourceTurnOn(resource);
        resourceSetPowerRequest(resource, wanted);
    }
    if (netGameActive()) peers().netSyncResource(resource);
    return answer;
}

VerbalMenu powerMenu(const Ship& ship, const VerbalSystem& system) {
    struct Level {
        const char* text;
        int percent;
        double markedUpTo;
    };
    constexpr Level levels[] = {
        {"to Off", -1, 0},
        {"to Minimum", 0, 0.04},
        {"to 5% Total Ship Power", 5, 0.09},
        {"to 10% Total Ship Power", 10, 0.19},
        {"to 20% Total Ship Power", 20, 0.29},
        {"to 30% Total Ship Power", 30, 0.39},
        {"to 40% Total Ship Power", 40, 0.49},
        {"to 50% Total Ship Power", 50, HUGE_VAL},
    };
    const Resource* const resource = shipFindResource(&ship, system.name);
    const double total = shipTotalMaxPower(&ship);
    bool toMark = resource && total > 0;
    VerbalMenu menu;
    for (const Level& level : levels) {
        const bool current =
            toMark && resourceGetPowerRequest(resource) / total <= level.markedUpTo;
        if (current) toMark = false;
        menu.push_back(order(level.text, [system, percent = level.percent](Ship& own) {
                           return verbalSetSystemPower(own, system, percent);
                       }).marked(current));
    }
    return menu;
}

// --- Macros -------------------------------------------------------------------------------------

// The titles stand in files, which are read when the menu is opened and not in each frame.
VerbalBuilder macroMenu(int count, std::string (*titleOf)(const Ship*, int),
                        VerbalClip (*apply)(Ship&, int)) {
    return [=, menu = VerbalMenu()](Ship& ship) mutable {
        for (int number = static_cast<int>(menu.size()); number < count; ++number) {
            const std::string title = titleOf(&ship, number);
            VerbalMenuItem item =
                order("<Undefined>", [=](Ship& own) { return apply(own, number); });
            menu.push_back(title.empty() ? item : std::move(item).named(title));
        }
        return menu;
    };
}

VerbalClip verbalApplyPowerMacro(Ship& ship, int number) {
    applyPowerMacro(&ship, number);
    return "veng04";
}

VerbalClip verbalApplyRepairMacro(Ship& ship, int number) {
    loadDamageMacro(&ship, number);
    return "veng06";
}

// --- Reports ------------------------------------------------------------------------------------

VerbalClip verbalDamageReport(Ship& ship) {
    std::vector<const Resource*> systems;
    for (const char* const name : {"Auxiliary", "Security", "Transporter", "Medical",
                                   "Life Support", "Tractor Beam", "Cloak", "Shields"})
        if (const Resource* const system = shipFindResource(&ship, name)) systems.push_back(system);
    std::ranges::stable_sort(systems, {}, resourceGetEfficiency);

    VerbalReport report("Damage Report");
    for (const Resource* const system : systems)
        report.share(system->name, resourceGetEfficiency(system));
    report.gap();
    constexpr std::pair<size_t, const char*> groups[] = {
        {0, "Fwd Primary"}, {1, "Fwd Secondary"}, {2, "Fwd Heavy"}, {4, "Fwd Advanced"}};
    for (const auto& [group, label] : groups)
        if (const Resource* const system = ship.weaponSystems[group];
            system && resourceGetForeChild(system))
            report.share(langTranslate(label), resourceGetEfficiency(resourceGetForeChild(system)));
    return "veng05";
}

VerbalClip verbalPowerReport(Ship& ship) {
    const double total = shipTotalMaxPower(&ship);
    VerbalReport report("Power Report");
    report.share(langTranslate("Total Power"), shipTotalPowerOutput(&ship), total);
    report.share(langTranslate("Available Power"), ship.unallocatedPower, total);
    report.gap();
    for (const Resource* const system : hudRankPowerUsers(&ship))
        report.share(system->name, resourceGetReceivedPower(system), total);
    return "veng07";
}

}  // namespace

VerbalMenuItem verbalSwitchItem(const Ship& ship, const VerbalSystem& system, const char* activate,
                                const char* deactivate) {
    const Resource* const resource = shipFindResource(&ship, system.name);
    const bool usable = verbalIsUsable(resource);
    const bool on = usable && resourceHasActiveChild(resource);
    return order(on ? deactivate : activate,
                 [system, on](Ship& own) { return verbalSystemOnOff(own, system, !on); })
        .when(usable)
        .orTell(whyUnusable(resource));
}

VerbalMenuItem verbalPowerItem(const char* text, const VerbalSystem& system) {
    return submenu(text, [system](Ship& ship) { return powerMenu(ship, system); });
}

const char* verbalPowerAdvice(bool couldRun, const char* advice) {
    return couldRun ? advice : "Our generators are too damaged for that: 1 4 3 mends them first.";
}

VerbalMenu verbalBuildEngineeringMenu(Ship& ship) {
    return {
        verbalSwitchItem(ship, damageControl, "Activate Damage Control",
                         "Deactivate Damage Control"),
        verbalPowerItem("Boost Power to Damage Control", damageControl),
        submenu("Power Allocation",
                macroMenu(powerMacroCount, loadPowerMacroName, verbalApplyPowerMacro)),
        submenu("Repair Priority",
                macroMenu(damageMacroCount, loadDamageMacroName, verbalApplyRepairMacro)),
        order("Damage Report", verbalDamageReport),
        order("Power Report", verbalPowerReport),
    };
}
