#include "game/ship/life/states.h"

#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/missionhold.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/script/calls.h"
#include "game/script/program.h"
#include "game/ship/flight/target.h"
#include "game/ship/load/model.h"
#include "game/ship/messagequeue.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/messages.h"
#include "game/sound/sfx.h"

#include <algorithm>

namespace {

enum MessageSlot : size_t { deathMessage, disabledMessage, firstExtraMessage, secondExtraMessage };

constexpr int lastWordsRow = 0;
constexpr float disabledRepairSpeed = 0.1f;

void storeMessage(Ship* ship, MessageSlot slot, const ShipLastWords& words) {
    if (!ship) return;
    ship->messageRecords[slot] =
        std::make_shared<MessageRecord>(MessageRecord{words.speaker, words.text, -1, words.voice});
}

void say(const Ship* ship, MessageSlot slot) {
    const MessageRecord* const record = ship->messageRecords[slot].get();
    if (!record || shipMessageIsQueued(nullptr, lastWordsRow)) return;
    messageRecordQueue(*record, nullptr, lastWordsRow);
}

}  // namespace

void shipDisable(Ship* ship) {
    if (ship->flags.has(ShipState::disabled)) {
        debugPrint("Ship %s already disabled\n", ship->name.c_str());
        return;
    }
    debugPrint("Ship %s is disabled\n", ship->name.c_str());
    ship->flags.set(ShipState::disabled);
    say(ship, disabledMessage);
    const auto takeDown = [](Resource* system) {
        if (system->flags.hasAny({ResourceFlag::vital, ResourceFlag::DisableWithShip}))
            resourceKnockOut(system);
    };
    for (const auto& system : ship->resources) {
        takeDown(system.get());
        for (const auto& child : system->children) takeDown(child.get());
    }
    // Without a crew, 0, there are no repairs at all.
    if (ship->repairSpeedFactor != 0) ship->repairSpeedFactor = disabledRepairSpeed;
    shipCallDisableCallbacks(ship, 1);
}

void shipEnable(Ship* ship) {
    debugPrint("Ship %s no longer disabled\n", ship->name.c_str());
    ship->flags.clear(ShipState::disabled);
    ship->repairSpeedFactor = ship->repairSpeedFactorBase;
    shipCallDisableCallbacks(ship, 0);
}

void resourceKnockOut(Resource* resource) {
    resource->efficiency = std::max(resource->efficiency * (1 - resource->damageModifier), 0.0f);
    resourceOnDamaged(resource);
}

void shipSetDeathMessage(Ship* ship, const ShipLastWords& words) {
    storeMessage(ship, deathMessage, words);
}

void shipSetDisabledMessage(Ship* ship, const ShipLastWords& words) {
    storeMessage(ship, disabledMessage, words);
}

void shipSetExtraMessage(Ship* ship, const ShipLastWords& first, const ShipLastWords& second) {
    storeMessage(ship, firstExtraMessage, first);
    storeMessage(ship, secondExtraMessage, second);
}

void shipSayDeathMessage(const Ship* ship) { say(ship, deathMessage); }

bool shipSetHidden(Ship* ship, bool hidden) {
    if (!ship || (netGameActive() && netIsRemoteObject(ship))) {
        debugPrint("Ship is invalid to shipsethidden");
        return false;
    }
    shipSetHiddenState(ship, hidden);
    return true;
}

void shipSetHiddenState(Ship* ship, bool hidden) { shipSetFlags(ship, hidden, ShipState::hidden); }

void shipMarkIdentified(Ship* ship, bool identified) {
    if (!ship) return;
    ship->flags.set(ShipState::identified, identified);
    if (Ship* const player = shipGetPlayer(); shipTargetShip(player) == ship)
        bridge().targetChanged(player);
}

void shipSetFriendlyFlag(Ship* ship, bool friendly) {
    if (ship) ship->flags.set(ShipState::friendly, friendly);
}

bool shipSetInvulnerableFlag(Ship* ship, bool invulnerable) {
    if (ship) shipSetFlags(ship, invulnerable, ShipState::invulnerable);
    return ship != nullptr;
}

bool shipSetUnboardable(Ship* ship) {
    if (!ship) return false;
    const bool before = ship->flags2.has(ShipState2::unboardable);
    shipSetFlags(ship, true, {}, ShipState2::unboardable);
    return before;
}

void shipSetSilent(Ship* ship, bool silent) {
    if (ship) shipSetFlags(ship, silent, {}, ShipState2::silent);
}

void shipSetUnscannable(Ship* ship, bool unscannable) {
    if (ship) shipSetFlags(ship, unscannable, ShipState::unscannable);
}

void shipSetAlertLevel(Ship* ship, int level, bool send) {
    if (!ship || ship != shipGetPlayer() || level == ship->alertLevel) return;
    if (send && netGameActive()) peers().netSendAlertLevel(ship, level);
    shipShowAlertLevel(ship, level);
}

void shipShowAlertLevel(Ship* ship, int level) {
    constexpr std::string_view animations[] = {"green", "yellow", "red"};
    if (level >= 0 && level < std::ssize(animations)) shipSetAnimation(ship, animations[level]);
    ship->alertLevel = level;
}

void shipSetScanCallback(Ship* ship, ScriptProgram* program, int procedure) {
    if (ship) ship->scanCallback = procRefOrNone(program, procedure);
}

void shipStartScan(Ship* ship) {
    const MissionHold hold;
    if (const ProcRef callback = ship->scanCallback) {
        const ScriptArg target[] = {static_cast<int>(shipGetTargetHandle(ship))};
        interpretCallProcedure(callback.program(), callback.procedure(), target);
        if (!shipIsValid(ship)) return;
    }
    if (ship == shipGetPlayer())
        sfxPlayInSlot(sfxSlot(SoundSlot::scan), SoundId::scan,
                      soundLoadedWhole | soundDeleteWhenDone, sound16Bit, sfxLoop, 0, 0, false);
    resourceEngage(ship->scanners);
}

void shipSetFailureCallback(Ship* ship, ScriptProgram* program, int procedure) {
    if (ship) ship->failureCallback = procRefOrNone(program, procedure);
}

void shipSetResourceUseProgram(Ship* ship, std::string_view name, ScriptProgram* program,
                               int procedure) {
    if (Resource* const system = shipFindResource(ship, name))
        system->useScript = procRefOrNone(program, procedure);
}

void shipSetResourceActivateProgram(Ship* ship, std::string_view name, ScriptProgram* program,
                                    int procedure) {
    if (Resource* const system = shipFindResource(ship, name))
        system->activateScript = procRefOrNone(program, procedure);
}
