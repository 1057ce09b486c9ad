#include "game/hud/verbal/weapons.h"

#include "game/ai/order/commands.h"
#include "game/core/debug.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/hud/verbal/engineering.h"
#include "game/hud/verbal/helm.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/power.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/shootflags.h"

#include <algorithm>
#include <bit>

namespace {

using Resources = std::vector<Resource*>;

bool isUp(const Resource* system) {
    return verbalIsUsable(system) && resourceHasActiveChild(system);
}

void tellPeers(Resource* resource) {
    if (netGameActive()) peers().netSyncResource(resource);
}

// --- Levels of power: off, on, and four steps of overload ----------------------------------------

constexpr int levelOff = 0, levelOn = 1;

int levelOf(const Resource* system) {
    const float low = resourceGetPowerLow(system), power = resourceGetReceivedPower(system);
    if (power < low || power <= 0) return levelOff;
    int level = levelOn;
    for (const float share : {0.24f, 0.49f, 0.74f, 0.99f})
        level += power >= low + share * (resourceGetPowerHigh(system) - low);
    return level;
}

void setLevel(Resource* system, int level) {
    debugPrint("We want to set %s to %d%%\n", system->name.c_str(),
               level == levelOff ? 0 : 100 + 25 * (level - levelOn));
    if (level <= levelOn) return verbalSwitchResource(system, level == levelOn);
    resourceActivate(system);
    resourceSetPowerFraction(system, (level - levelOn) * 0.25);
}

// The level of the one system that is shown, if any, is marked.
VerbalMenu levelMenu(const char* off, const char* on, const Resource* shown,
                     const std::function<VerbalClip(Ship&, int level)>& set) {
    VerbalMenu menu;
    for (int level = 0; const char* const text : {off, on, "Overload 125%", "Overload 150%",
                                                  "Overload 175%", "Overload 200%"}) {
        menu.push_back(order(text, [set, level](Ship& ship) {
                           return set(ship, level);
                       }).marked(shown && levelOf(shown) == level));
        ++level;
    }
    return menu;
}

// --- Shields ------------------------------------------------------------------------------------

constexpr size_t allFacings = 0;  // the others count from 1

Resource* facingOf(const Ship& ship, size_t number) {
    const bool exists = ship.shields && number >= 1 && number <= ship.shields->children.size();
    return exists ? ship.shields->children[number - 1].get() : nullptr;
}

VerbalClip verbalShieldsUpDown(Ship& ship, bool raise) {
    if (raise) shipSetPriorityResource(&ship, ship.shields);
    verbalSwitchSubResources(ship.shields, raise);
    return raise ? "vweap00" : "vweap01";
}

VerbalClip verbalSetShieldLevel(Ship& ship, size_t number, int level) {
    Resource* const changed = number == allFacings ? ship.shields : facingOf(ship, number);
    if (!changed) return {};
    if (level != levelOff) shipSetPriorityResource(&ship, ship.shields);
    if (number == allFacings)
        for (const auto& facing : changed->children) setLevel(facing.get(), level);
    else
        setLevel(changed, level);
    tellPeers(changed);
    return level == levelOff ? "vweap01" : level == levelOn ? "vweap00" : "vweap02";
}

VerbalMenu verbalBuildShieldFacingMenu(Ship& ship) {
    VerbalMenu menu;
    for (const char* const text : {"All", "Forward", "Aft", "Port (Left)", "Starboard (Right)",
                                   "Dorsal (Top)", "Ventral (Bottom)"}) {
        const auto levels = [number = menu.size()](Ship& own) {
            return levelMenu("Lower", "Raise", facingOf(own, number), [number](Ship& s, int level) {
                return verbalSetShieldLevel(s, number, level);
            });
        };
        const Resource* const shield = menu.empty() ? ship.shields : facingOf(ship, menu.size());
        menu.push_back(
            submenu(text, levels)
                .when(verbalIsUsable(shield))
                .orTell(shield ? "That shield is wrecked." : "This ship has no such shield."));
    }
    return menu;
}

// --- Weapon systems and their banks -------------------------------------------------------------

constexpr const char* noSuchWeapon = "This ship has no such weapon.";
constexpr ShootFlags allSystems = shootAllGroups.without(Shoot::heavy2);

Resources systemsOf(const Ship& ship, ShootFlags groups) {
    Resources systems;
    for (int group = 0; Resource* const system : ship.weaponSystems)
        if (groups.hasAny(shootGroup(group++)) && system) systems.push_back(system);
    return systems;
}

Resources banksOf(const Ship& ship, ShootFlags chosen) {
    Resources banks;
    for (const Resource* const system : systemsOf(ship, chosen))
        for (int arc = 0; const auto child : {resourceGetForeChild, resourceGetAftChild,
                                              resourceGetPortChild, resourceGetStarboardChild})
            if (chosen.hasAny(shootArc(arc++)) && child(system)) banks.push_back(child(system));
    return banks;
}

VerbalClip verbalArmWeapons(Ship& ship, bool arm) {
    if (arm) shipSetPriorityResource(&ship, ship.weaponSystems[0]);
    for (Resource* const system : systemsOf(ship, allSystems))
        verbalSwitchSubResources(system, arm);
    return arm ? "vweap03" : "vweap04";
}

VerbalClip verbalSetWeaponBankLevel(Ship& ship, ShootFlags chosen, int level) {
    if (level != levelOff)
        shipSetPriorityResource(&ship, ship.weaponSystems[size_t(shootFirstGroup(chosen))]);
    const Resources banks = banksOf(ship, chosen);
    for (Resource* const bank : banks) setLevel(bank, level);
    if (banks.empty()) return {};
    return level == levelOff ? "vweap04" : level == levelOn ? "vweap03" : "vweap05";
}

VerbalMenu verbalChooseWeaponBank(Ship& ship, ShootFlags chosen) {
    const Resources banks = banksOf(ship, chosen);
    const bool single = std::popcount(chosen.word()) == 2 && !banks.empty();  // a group, an arc
    return levelMenu(
        "Offline", "Charge", single ? banks.front() : nullptr,
        [chosen](Ship& own, int level) { return verbalSetWeaponBankLevel(own, chosen, level); });
}

struct Choice {
    const char* text;
    ShootFlags flags;
};

VerbalMenu verbalChooseWeaponSystem(Ship& ship, ShootFlags groups) {
    constexpr Choice choices[] = {
        {"All Banks", shootAllArcs},
        {"Forward", Shoot::fore},
        {"Aft", Shoot::aft},
        {"Port", Shoot::port},
        {"Starboard", Shoot::starboard},
        {"Port and Starboard", {Shoot::port, Shoot::starboard}},
    };
    VerbalMenu menu;
    for (const auto& [text, arcs] : choices) {
        const ShootFlags chosen = groups | arcs;
        const Resources banks = banksOf(ship, chosen);
        menu.push_back(
            submenu(text, [chosen](Ship& own) { return verbalChooseWeaponBank(own, chosen); })
                .when(std::ranges::any_of(banks, verbalIsUsable))
                .orTell(banks.empty() ? noSuchWeapon : "That weapon is wrecked."));
    }
    return menu;
}

VerbalMenu verbalBuildWeaponSystemMenu(Ship& ship) {
    constexpr Choice choices[] = {
        {"All Weapon Systems", allSystems}, {"Primary", Shoot::primary},
        {"Secondary", Shoot::secondary},    {"Heavy", Shoot::heavy},
        {"Advanced", Shoot::special},
    };
    const auto hasBanks = [](const Resource* system) { return !system->children.empty(); };
    VerbalMenu menu;
    for (const Choice& choice : choices) {
        const auto banks = [groups = choice.flags](Ship& own) {
            return verbalChooseWeaponSystem(own, groups);
        };
        menu.push_back(submenu(choice.text, banks)
                           .when(std::ranges::any_of(systemsOf(ship, choice.flags), hasBanks))
                           .orTell(noSuchWeapon));
    }
    return menu;
}

// --- Devices, aiming and the chair --------------------------------------------------------------

VerbalClip verbalCloak(Ship& ship, bool on) {
    if (!on) {
        shipCloakOff(&ship);
        return "vweap13";
    }
    shipSetPriorityResource(&ship, ship.cloak);
    if (ship.cloak) resourceEngage(ship.cloak);
    return "vweap12";
}

// A ship that is held itself pushes its holder away, however far that is.
VerbalClip verbalTractor(Ship& ship, bool release) {
    if (const TractorRefusal* why = release ? nullptr : tractorFindRefusal(&ship))
        return refuse(why->words, why->clip);
    tractorSetReleaseVoice(!release);
    tractorBeamOn(&ship, nullptr);
    tractorSetReleaseVoice(true);
    return release ? "vweap19" : "vweap18";
}

VerbalClip verbalSetTargetingMode(Ship& ship, bool boreSight) {
    shipSetBoreSight(ship, boreSight);
    return "vweap21";
}

VerbalClip verbalGunneryChair(Ship& ship, bool sit) {
    ship.flags2.set(ShipState2::gunnery, sit);
    if (!ship.flags.hasAny(shipWarpStates) && !ship.flags2.has(ShipState2::aiTickOnly))
        sit ? verbalKeepCourse(&ship) : (void)IssueAICommand(&ship, "off");
    return "vweap20";
}

using Switch = VerbalClip (*)(Ship&, bool);

VerbalMenuItem setting(const char* text, Switch change, bool to) {
    return order(text, [change, to](Ship& ship) { return change(ship, to); });
}

VerbalMenuItem toggle(bool isOn, const char* on, const char* off, Switch change) {
    return setting(isOn ? off : on, change, !isOn);
}

VerbalClip tellTractorTrouble(Ship& ship) {
    const TractorRefusal* const why = tractorFindRefusal(&ship);
    if (why && verbalIsUsable(ship.tractorBeam)) return refuse(why->words, why->clip);
    return refuse("The tractor beam is wrecked.", "rtracno");
}

VerbalMenuItem tractorItem(const Ship& ship) {
    const Resource* const beam = ship.tractorBeam;
    if (verbalIsUsable(beam) && shipGetTractorTarget(&ship))
        return setting("Release Tractored Vessel", verbalTractor, true);
    if (shipGetTractorHolder(&ship))
        return setting("Activate Repulsor", verbalTractor, false)
            .when(verbalIsUsable(beam))
            .orTell(tellTractorTrouble);
    return setting("Tractor Targeted Vessel", verbalTractor, false)
        .when(verbalIsUsable(beam) && shipTargetShip(&ship) && beam->has(ResourceFlag::online) &&
              resourceGetChargeFraction(beam) >= 1)
        .orTell(tellTractorTrouble);
}

VerbalMenu verbalBuildTargetingModeMenu(Ship& ship) {
    const bool boreSight = shipHasBoreSight(ship);
    return {setting("Auto", verbalSetTargetingMode, false).marked(!boreSight),
            setting("Bore-sight", verbalSetTargetingMode, true).marked(boreSight)};
}

}  // namespace

VerbalMenu verbalBuildWeaponsMenu(Ship& ship) {
    const bool armed = std::ranges::any_of(systemsOf(ship, allSystems), resourceHasActiveChild);
    return {
        toggle(isUp(ship.shields), "Raise Shields", "Lower Shields", verbalShieldsUpDown)
            .when(verbalIsUsable(ship.shields))
            .orTell("We have no shields."),
        submenu("Shields Control", verbalBuildShieldFacingMenu),
        toggle(armed, "Arm Weapons", "Disarm Weapons", verbalArmWeapons)
            .when(std::ranges::any_of(banksOf(ship, allSystems | shootAllArcs), verbalIsUsable))
            .orTell("We have no weapons."),
        submenu("Weapons Control", verbalBuildWeaponSystemMenu),
        toggle(isUp(ship.cloak), "Activate Cloaking Device", "Deactivate Cloaking Device",
               verbalCloak)
            .when(verbalIsUsable(ship.cloak))
            .orTell("We have no cloaking device."),
        tractorItem(ship),
        verbalPowerItem("Tractor Control",
                        {"Tractor Beam", {}, {}, "vweap15", "vweap14", "vweap16", "vweap17"}),
        submenu("Targeting Mode", verbalBuildTargetingModeMenu),
        toggle(ship.flags2.has(ShipState2::gunnery), "Switch to Gunnery Chair",
               "Switch to Tactical HUD", verbalGunneryChair),
    };
}

void verbalSwitchResource(Resource* resource, bool on) {
    const Ref<Resource> kept = resource;  // switching runs its script
    on ? resourceTurnOn(resource) : resourceTurnOff(resource);
    if (kept) resourceSetPowerRequest(resource, on ? resourceGetPowerLow(resource) : 0);
}

void verbalSwitchSubResources(Resource* resource, bool on) {
    if (!resource) return;
    for (const auto& child : resource->children) verbalSwitchResource(child.get(), on);
    tellPeers(resource);
}

bool shipHasBoreSight(const Ship& ship) {
    return std::ranges::any_of(ship.weaponGroups, [](const WeaponGroup& group) {
        return group.flags.has(WeaponFlag::boreSight);
    });
}

void shipSetBoreSight(Ship& ship, bool on) {
    for (WeaponGroup& group : ship.weaponGroups) group.flags.set(WeaponFlag::boreSight, on);
}
