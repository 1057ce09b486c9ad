#include "game/hud/verbal/targets.h"

#include "game/ai/order/creworders.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/core/options.h"
#include "game/hud/verbal/science.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/locations.h"

#include <utility>

namespace {

// --- Picking ------------------------------------------------------------------------------------

bool isInReticle(const Ship& ship) {
    const ScreenBox& box = ship.screenBox;
    const int x = displayWidth() / 2, y = displayHeight() / 2;
    return box.left < x && x < box.right && box.top < y && y < box.bottom;
}

VerbalClip verbalTargetInReticle(Ship& player) {
    const TargetingMode list = std::exchange(player.targetingMode, TargetingMode::all);
    Ship* nearest = nullptr;
    float least = 0;
    for (Ship& ship : ships()) {
        if (&ship == &player || shipIsExternalCamera(&ship) || !isInReticle(ship) ||
            !spaceIsCurrentLocation(ship.location) || !shipCanTarget(&player, &ship))
            continue;
        const float distance =
            vectorLength(ship.object->position - player.object->position) - ship.object->radius;
        if (nearest && distance >= least) continue;
        nearest = &ship;
        least = distance;
    }
    player.targetingMode = list;
    if (!nearest) return verbalRefuseUnseen(player, "Did not intersect with a ship.");
    debugPrint("Intersected with ship %s\n", nearest->name.c_str());
    shipSetTargetObject(&player, nearest);
    if (player.target) player.target->lockTime = clockGetRealTime();
    shipLockTarget(&player);
    return {};
}

template <void (*pick)(Ship*)>
VerbalClip pickTarget(Ship& player) {
    pick(&player);
    if (player.target) return {};
    return verbalRefuseUnseen(player, "There are no targets available in this system.");
}

VerbalClip verbalTargetNearestEnemy(Ship& player) {
    const TargetingMode list = std::exchange(player.targetingMode, TargetingMode::enemies);
    pickTarget<shipAutoTarget>(player);
    player.targetingMode = list;
    hudGetTargetAutoSelect() ? shipUnlockTarget(&player) : shipLockTarget(&player);
    return {};
}

VerbalClip verbalLockTarget(Ship& player, bool lock) {
    if (!shipTargetShip(&player)) return {};
    lock ? shipLockTarget(&player) : shipUnlockTarget(&player);
    return lock ? "vweap28" : "";
}

// --- The target's systems -----------------------------------------------------------------------

VerbalClip forgetSubtarget(Ship& player) {
    if (!shipTargetShip(&player)) return {};
    shipSetSubtarget(&player, nullptr);
    player.lastSubtargetShip.reset();
    player.lastSubtargetResource.reset();
    return {};
}

using SystemOf = std::function<Resource*(const Ship& target)>;

// The player may have another target by the time he chooses: it is that one's system then.
VerbalMenuItem subtargetItem(const Ship& player, const char* text, const SystemOf& systemOf,
                             VerbalClip clip) {
    const auto verbalSetSubtarget = [systemOf, clip](Ship& own) -> VerbalClip {
        const Ship* const target = shipTargetShip(&own);
        if (!target) return {};
        if (Resource* const system = systemOf(*target)) shipSetSubtarget(&own, system);
        return clip;
    };
    const Resource* const system = systemOf(*shipTargetShip(&player));
    return order(text, verbalSetSubtarget)
        .when(system)
        .orTell(verbalNoSuchSystem)
        .marked(system && shipGetSubtargetResource(&player) == system);
}

SystemOf weaponGroup(size_t group) {
    return [group](const Ship& target) { return target.weaponSystems[group]; };
}

SystemOf planetTarget(size_t index) {
    return [index](const Ship& target) {
        const Resource* const places = target.planetTargets;
        return places && index < places->children.size() ? places->children[index].get() : nullptr;
    };
}

VerbalMenu verbalBuildSubsystemMenu(Ship& player) {
    const Ship* const target = shipTargetShip(&player);
    if (!target) return {};
    const bool none = !shipGetSubtarget(&player);
    if (!target->flags2.has(ShipState2::celestialBody))
        return {
            order("None (Hull)", forgetSubtarget).marked(none),
            subtargetItem(player, "Warp Engines", &Ship::warp, "vweap22"),
            subtargetItem(player, "Impulse Engines", &Ship::impulse, "vweap23"),
            subtargetItem(player, "Sensors", &Ship::sensors, "vweap25"),
            subtargetItem(player, "Primary Weapons", weaponGroup(0), "vweap27"),
            subtargetItem(player, "Secondary Weapons", weaponGroup(1), "vweap27"),
            subtargetItem(player, "Heavy Weapons", weaponGroup(2), "vweap27"),
            subtargetItem(player, "Advanced Weapon", weaponGroup(4), "vweap27"),
        };
    if (!target->planetTargets) return {};
    VerbalMenu menu{order("None", forgetSubtarget).marked(none)};
    for (size_t index = 0; const auto& place : target->planetTargets->children)
        if (menu.size() < verbalMenuSize)
            menu.push_back(subtargetItem(player, "", planetTarget(index++), {}).named(place->name));
    return menu;
}

// --- Standing orders ----------------------------------------------------------------------------

VerbalMenu verbalBuildGunnerMenu(Ship& player) {
    const auto item = [&player](const char* text, GunnerMode mode, bool (*tell)(Ship*),
                                VerbalClip clip) {
        const auto verbalSetGunnerOrder = [=](Ship& own) {
            tell(&own);
            return clip;
        };
        return order(text, verbalSetGunnerOrder).marked(player.gunnerMode == mode);
    };
    return {
        item("Fire at Will", GunnerMode::fireAtWill, shipOrderGunnerFireAtAnyEnemy, "vweap29"),
        item("Fire at Locked Target", GunnerMode::targetOnly, shipOrderGunnerFireOnTargetOnly,
             "vweap30"),
        item("Cease Fire", GunnerMode::ceaseFire, shipOrderGunnerCeaseFire, "vweap31"),
    };
}

VerbalMenu verbalBuildTargetListMenu(Ship& player) {
    using enum TargetingMode;
    const TargetingMode shown = player.targetingMode == recentlyWarped ? all : player.targetingMode;
    const auto item = [shown](const char* text, TargetingMode list) {
        const auto verbalSetTargetList = [list](Ship& own) {
            own.targetingMode = list;
            return VerbalClip();
        };
        return order(text, verbalSetTargetList).marked(shown == list);
    };
    return {item("Enemy Ships", enemies), item("Friendly Ships", friends),
            item("Neutral Ships", neutrals), item("Celestial Objects", celestial),
            item("All Ships and Objects", all)};
}

}  // namespace

VerbalMenu verbalBuildTargetMenu(Ship& ship) {
    const bool hasTarget = shipTargetShip(&ship), locked = hasTarget && ship.target->locked;
    return {
        order("Object in Reticle", verbalTargetInReticle),
        submenu("Subsystem", verbalBuildSubsystemMenu).when(hasTarget).orTell(verbalNoTarget),
        order(locked ? "Unlock Target" : "Lock Target",
              [locked](Ship& own) { return verbalLockTarget(own, !locked); })
            .when(hasTarget)
            .orTell(verbalNoTarget),
        order("Nearest Enemy", verbalTargetNearestEnemy),
        submenu("Standing Orders", verbalBuildGunnerMenu),
        submenu("Change Targeting List", verbalBuildTargetListMenu),
        order("Next", pickTarget<shipTargetNext>),
        order("Previous", pickTarget<shipTargetPrev>),
        order("None", silently<shipDismissTarget>),
    };
}
