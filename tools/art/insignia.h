// The small pictures of a ship: its icon, its outline on the radar, and the plates with its name.
#pragma once

#include "tools/art/hulls.h"

namespace make {

Canvas paintFromAbove(const Hull&, int size);  // as large as fits, the bow up

// Brightness alone, 0 where there is nothing: the stations give it their own colour.
Picture paintRadarPicture(const Hull&);
Picture paintRadarSector(Vector direction);  // the arc of the shield that faces so

// The name runs from stern to bow. For the ship's underside it is mirrored.
Canvas paintNamePlate(const People&, const FontSource&, std::string_view name, bool underside);

}  // namespace make
