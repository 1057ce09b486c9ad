// The shell on which a ship's shields are hit and glow.
#pragma once

#include "tools/formats/lightwave.h"
#include "tools/paint/peoples.h"
#include "tools/paint/render.h"

namespace make {

// An egg around the hull, with one surface for each facing. A facing covers the directions in
// which its axis leads, as the game's gunners assume.
Model makeShield(const Model& hull, const People&);

// ".sld": for each point its neighbours, and then for each point their neighbours.
Bytes packShieldTables(const Model& shield);

Photos paintShieldImages(const People&);

}  // namespace make
