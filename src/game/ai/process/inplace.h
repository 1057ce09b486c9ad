// Manoeuvres of a ship that fights from where it is.
#pragma once

#include "game/ai/core/process.h"

// They spin the ship about its up axis and never end. They command it themselves, without a helm.
// The first tilts it so that its nose sweeps over the target, which may be gone.
ProcessPtr RSpinAt(ShipCell target, NumberCell rate);
ProcessPtr SpinInPlace(NumberCell rate);

// Keeps the side with the best weapons and shield toward the target, or else toward the ship in
// its tractor beam. It succeeds when there is neither.
ProcessPtr RTractorFight1(ShipCell target, VectorCell point, VectorCell up, VectorCell heading);
