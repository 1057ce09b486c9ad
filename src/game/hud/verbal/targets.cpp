#include "game/hud/verbal/targets.h"

#include "game/ai/order/creworders.h"
#include "game/core/clock.h"
#include "game/core/gamestate.h"
#include "game/core/options.h"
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
    if (!nearest) return {};
    shipSetTargetObject(&player, nearest);
    if (player.target) player.target->lockTime = clockGetRealTime();
    shipLockTarget(&player);
    return {};
}

VerbalClip verbalTargetNearestEnemy(Ship& player) {
    const TargetingMode list = std::exchange(player.targetingMode, TargetingMode::enemies);
    shipAutoTarget(&player);
    player.targetingMode = list;
    hudGetTargetAutoSelect() ? shipUnlockTarget(&player) : shipLockTarget(&player);
    return {};
}

VerbalClip verbalLockTarget(Ship& player, bool lock) {
    if (!shipTargetShip(&player)) return {};
    lock ? shipLockTarget(&player) : shipUnlockTarget(&player);
    return lock ? "vweap28" : "";
}

template <void (*act)(Ship*)>
VerbalClip silently(Ship& player) {
    act(&player);
    return {};
}

// --- The target's systems -----------------------------------------------------------------------

VerbalClip forgetSubtarget(Ship& player) {
    if (!shipTargetShip(&player)) return {};
    shipSetSubtarget(&player, nullptr);
    player.lastSubtargetShip.reset();
    player.lastSubtargetResource.reset();
    return {};
}

// The player may have another target by the time he chooses.
VerbalMenuItem subtargetItem(const Ship& player, const char* text, Resource* system,
                             VerbalClip clip) {
    const auto aim = [kept = Ref(system), clip](Ship& own) -> VerbalClip {
        if (!kept || kept->ship != shipTargetShip(&own)) return {};
        shipSetSubtarget(&own, kept.get());
        return clip;
    };
    return order(text, aim).when(system).marked(system &&
                                                shipGetSubtargetResource(&player) == system);
}

VerbalMenu verbalBuildSubsystemMenu(Ship& player) {
    const Ship* const target = shipTargetShip(&player);
    if (!target) return {};
    const bool none = !shipGetSubtarget(&player);
    if (!target->flags2.has(ShipState2::celestialBody))
        return {
            order("None (Hull)", forgetSubtarget).marked(none),
            subtargetItem(player, "Warp Engines", target->warp, "vweap22"),
            subtargetItem(player, "Impulse Engines", target->impulse, "vweap23"),
            subtargetItem(player, "Sensors", target->sensors, "vweap25"),
            subtargetItem(player, "Primary Weapons", target->weaponSystems[0], "vweap27"),
            subtargetItem(player, "Secondary Weapons", target->weaponSystems[1], "vweap27"),
            subtargetItem(player, "Heavy Weapons", target->weaponSystems[2], "vweap27"),
            subtargetItem(player, "Advanced Weapon", target->weaponSystems[4], "vweap27"),
        };
    if (!target->planetTargets) return {};
    VerbalMenu menu{order("None", forgetSubtarget).marked(none)};
    for (const auto& place : target->planetTargets->children)
        if (menu.size() < 9)
            menu.push_back(
                subtargetItem(player, place->name.substr(0, 31).c_str(), place.get(), {}));
    return menu;
}

// --- Standing orders ----------------------------------------------------------------------------

VerbalMenu verbalBuildGunnerMenu(Ship& player) {
    const auto item = [&player](const char* text, GunnerMode mode, bool (*tell)(Ship*),
                                VerbalClip clip) {
        const auto verbalSetGunnerOrder = [=](Ship& own) {
            own.gunnerMode = mode;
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
        submenu("Subsystem", verbalBuildSubsystemMenu).when(hasTarget),
        order(locked ? "Unlock Target" : "Lock Target",
              [locked](Ship& own) { return verbalLockTarget(own, !locked); })
            .when(hasTarget),
        order("Nearest Enemy", verbalTargetNearestEnemy),
        submenu("Standing Orders", verbalBuildGunnerMenu),
        submenu("Change Targeting List", verbalBuildTargetListMenu),
        order("Next", silently<shipTargetNext>),
        order("Previous", silently<shipTargetPrev>),
        order("None", silently<shipDismissTarget>),
    };
}
