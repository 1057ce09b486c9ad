// The processes with which a plan takes another ship into the tractor beam, watches the hold and
// lets go. They don't steer. The distance is the one at which the beam keeps the held ship.
#pragma once

#include "game/ai/core/process.h"

// Waits for the beam's charge, tries once and succeeds, also when the target can't be held.
ProcessPtr RTractorShip(ShipCell target, NumberCell distance);
// Lets go of any other ship and keeps trying. Fails without a beam, or when the target is gone or
// a hulk.
ProcessPtr TractorShipSucceedWhenTractored(ShipCell target, NumberCell distance);
ProcessPtr StopTractoringShip();

ProcessPtr SucceedWhenShipTractored(ShipCell target);
ProcessPtr FailWhenShipNotTractored(ShipCell target);

// Seconds from empty to full at the best rate; 0 for a system that doesn't charge.
double resourceFullChargeTime(const Resource* resource);
