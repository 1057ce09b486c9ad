#include "game/ai/process/tractoring.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/motion/forces.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/tractor.h"

namespace {

bool holds(const Ship* ship, const Ship* target) {
    return target && ship->tractoredShip.get() == target;
}

bool isWorthWaitingFor(const Resource* beam, double elapsed) {
    constexpr double grace = 0.5;
    if (resourceIsCharged(beam) && beam->charge != 0) return false;
    return elapsed < resourceFullChargeTime(beam) + grace;
}

void engageIfPossible(Ship* ship, Ship* target, double distance) {
    if (shipTractorCheck(target, ship) != TractorCheckResult::possible) return;
    ship->tractorDistance = float(distance);
    shipSetTargetObject(ship, target);
    interpretTractorOther(ship, target);
}

Status tractorOnce(Ship* ship, Ship* target, double distance, double elapsed) {
    Resource* beam = ship->tractorBeam;
    const bool isOn = beam && beam->has(ResourceFlag::switchedOn);
    if (beam && isWorthWaitingFor(beam, elapsed)) {
        if (!isOn || beam->activateScript) resourceActivate(beam);
        return Status::running;
    }
    if (isOn && holds(ship, target))
        ship->tractorDistance = float(distance);
    else
        engageIfPossible(ship, target, distance);
    return Status::succeeded;
}

Status tractorUntilHeld(Ship* ship, Ship* target, double distance) {
    const Resource* beam = ship->tractorBeam;
    if (!beam || !shipIsValid(target)) return Status::failed;
    const bool engaged = beam->has(ResourceFlag2::engaged);
    if (engaged && holds(ship, target)) {
        ship->tractorDistance = float(distance);
        return Status::succeeded;
    }
    if (target->flags2.has(ShipState2::hulk)) return Status::failed;

    if (ship->tractoredShip) {
        if (engaged) tractorRelease(ship);
    } else if (!beam->has(ResourceFlag2::engageWanted) && !beam->activationEvent) {
        engageIfPossible(ship, target, distance);
    }
    return Status::running;
}

}  // namespace

ProcessPtr RTractorShip(ShipCell target, NumberCell distance) {
    return shipProcess("RTractorShip", {target, distance}, {},
                       [=, elapsed = 0.0](const ShipStep& step) mutable {
                           return tractorOnce(step.ship, target.get(), distance.get(),
                                              std::exchange(elapsed, elapsed + step.dt));
                       });
}

ProcessPtr TractorShipSucceedWhenTractored(ShipCell target, NumberCell distance) {
    return shipProcess("TractorShipSucceedWhenTractored", {target, distance}, {},
                       [=](const ShipStep& step) {
                           return tractorUntilHeld(step.ship, target.get(), distance.get());
                       });
}

ProcessPtr StopTractoringShip() {
    return shipProcess("StopTractoringShip", {}, {}, [](const ShipStep& step) {
        tractorRelease(step.ship);
        return Status::succeeded;
    });
}

ProcessPtr SucceedWhenShipTractored(ShipCell target) {
    return shipProcess("SucceedWhenShipTractored", {target}, {}, [=](const ShipStep& step) {
        return succeedWhen(holds(step.ship, target.get()));
    });
}

ProcessPtr FailWhenShipNotTractored(ShipCell target) {
    return shipProcess("FailWhenShipNotTractored", {target}, {}, [=](const ShipStep& step) {
        return failWhen(!holds(step.ship, target.get()));
    });
}

double resourceFullChargeTime(const Resource* resource) {
    const double rate = resourceGetMaxChargeRate(resource);
    return rate > 0 ? resourceGetMaxChargeCapacity(resource) / rate : 0;
}
