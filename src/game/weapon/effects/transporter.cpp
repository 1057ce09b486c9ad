#include "game/weapon/effects/transporter.h"

#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/messages.h"

#include <algorithm>

namespace {

void refuse(Resource* transporter, MessageRowId why) {
    resourceSayMessage(transporter, why);
    shipRunFailureCallback(transporter, why);
}

bool allShieldsUp(const Ship* ship) {
    return resourceIsOnline(ship->shields) &&
           std::ranges::all_of(ship->shields->children, [](const auto& facing) {
               return facing->has(ResourceFlag::damageArea) || resourceIsOnline(facing.get());
           });
}

void checkBeam(Resource* transporter) {
    Ship* ship = transporter->ship;
    if (!shipGetTargetRecord(ship)) return refuse(transporter, M_TRANSPORT_NO_TARGET);
    Ship* target = shipTargetShip(ship);
    if (!target) return;
    if (allShieldsUp(target)) return refuse(transporter, M_TRANSPORT_TARGET_SHIELDS_UP);
    const TransportTest test = IsTransportable(target, ship);
    switch (test.result) {
        case Transportable::outOfRange:
            return refuse(transporter, M_TRANSPORT_OUT_OF_RANGE);
        case Transportable::beamTooWeak:
            return refuse(transporter, M_TRANSPORT_BEAM_TOO_WEAK);
        case Transportable::targetShieldsUp:
            return refuse(transporter, M_TRANSPORT_TARGET_SHIELDS_UP);
        case Transportable::ownShieldUp:
            // resourceTurnOn leaves alone what is still online, and the facing would stay down.
            resourceTurnOff(test.facing);
            resourceGoOffline(test.facing);
            return resourceTurnOn(test.facing);
        case Transportable::yes:
        case Transportable::unboardable:
            return;
    }
}

}  // namespace

void transporterInstallResourceOps(Ship* ship) {
    if (!ship->transporter) return;
    static_cast<ResourceHooks&>(*ship->transporter) = {.onEngageRequest =
                                                           transporterResourceActivate};
}

bool transporterResourceActivate(Resource* transporter, ResourceProblems problems) {
    if (problems) return false;
    checkBeam(transporter);
    return true;
}
