#include "game/ship/flight/probes.h"

#include "game/ai/order/motionorders.h"
#include "game/core/bridge.h"
#include "game/core/debug.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/messages.h"
#include "game/sound/sfx.h"
#include "game/sound/uisounds.h"
#include "game/text/stringsfile.h"

#include <algorithm>
#include <vector>

namespace {

constexpr size_t mostProbes = 5;

void refuseAnother() {
    constexpr int title = 545, text = 546;
    bridge().mmSayMessage(stringsText(title), stringsText(text), "empty");
    uiPlayBeepShip();
}

void giveOrders(Ship* probe, const Ship* launcher, float speed) {
    if (!launcher->target)
        shipOrderFlyInDirection(probe, launcher->object->orientation.column(2), probe->MaxVelocity);
    else if (Ship* const target = shipTargetShip(launcher))
        shipOrderProbeFollowShip(probe, target, speed);
}

void launch(Ship* ship, float speed) {
    Ship* const probe = shipLaunchChild(ship, ship->ProbeName);
    if (!probe) {
        bridge().mmSayMessage("Game", "Couldn't load probe object", "empty");
        debugPrint("Couldn't load %s.\n", ship->ProbeName.c_str());
        return;
    }
    ship->probe->probes.push_back(probe);
    --ship->ProbeCount;
    giveOrders(probe, ship, speed);
    if (netGameActive()) peers().netSendShipState(probe);
    netShipSetSide(probe, teamGetNeutral());
}

Ship* stepThroughProbes(const Ship* ship, const Ship* from, bool forward) {
    if (!ship->probe) return nullptr;
    std::vector<Ship*> probes = ship->probe->probes;
    if (!forward) std::ranges::reverse(probes);
    if (from) {
        const auto at = std::ranges::find(probes, from);
        if (at == probes.end()) {
            debugPrint("Probe passed to ship %s not found in probe list\n", ship->name.c_str());
            return nullptr;
        }
        std::rotate(probes.begin(), at + 1, probes.end());
    }
    const auto living = std::ranges::find_if(probes, shipIsValid);
    return living == probes.end() ? nullptr : *living;
}

}  // namespace

void shipRequestProbeLaunch(Ship* ship) {
    ship->flags.set(ShipState::probeLaunchRequested);
    if (ship != shipGetPlayer()) return;
    sfxPlayInSlot(sfxSlot(SoundSlot::probeLaunch), SoundId::probeLaunch,
                  soundLoadedWhole | soundDeleteWhenDone, sound16Bit, sfxLoop, 0, 0, false);
}

void shipLaunchProbe(Ship* ship, float speed) {
    if (ship->ProbeName.empty()) {
        debugPrint("%s is attempting to launch a probe, but has no probe name defined.",
                   ship->name.c_str());
        return;
    }
    // The request waits until the web is gone.
    if (ship->flags2.hasAny({ShipState2::caged, ShipState2::caging})) return;
    ship->flags.clear(ShipState::probeLaunchRequested);
    if (!ship->probe) {
        debugPrint("No probe resource for ship %s\n", ship->name.c_str());
    } else if (ship->ProbeCount <= 0) {
        if (shipGetPlayer()) resourceSayMessage(ship->probe, M_PROBE_EMPTY);
    } else if (ship->probe->probes.size() >= mostProbes) {
        refuseAnother();
    } else {
        launch(ship, speed);
    }
}

Ship* shipLaunchChild(Ship* ship, std::string_view fileName) {
    // An unknown class would load as a camera ship.
    if (!shipClassFindByFile(fileName)) return nullptr;
    const Vector at = ship->object->position;
    Ship* const child = loadShipSystems(fileName, 1, at.x, at.y, at.z);
    if (!child) return nullptr;
    child->parentShip = ship;
    child->object->orientation = ship->object->orientation;
    shipSetLocation(child, ship->location);
    shipPlaceAt(child, at);
    if (netGameActive()) {
        shipSetId(child, shipNewId());
        peers().netResetMotionSync(child);
    }
    return child;
}

Ship* shipGetNextProbe(const Ship* ship, const Ship* probe) {
    return stepThroughProbes(ship, probe, true);
}

Ship* shipGetPrevProbe(const Ship* ship, const Ship* probe) {
    return stepThroughProbes(ship, probe, false);
}
