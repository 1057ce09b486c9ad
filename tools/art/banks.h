// What the pictures of the weapons and the engineering station have in common.
#pragma once

#include "game/station/layout/banks.h"
#include "tools/art/stationpainter.h"

namespace make {

// Green, amber and red for every people: 0 charging, 1 overloaded, 2 strained.
Canvas arcLamp(int strain);
void paintArcControls(StationPainter& painter, const stationLayout::ArcButtons& buttons,
                      const stationLayout::ArcLamps& lamps);
// A button too small for a frame: only a triangle. Its direction is that of a sign.
Canvas smallArrow(Box box, Sign sign, Ink colour);
// It points to where the arcs' buttons come, and back while they are there.
void paintExpandButton(StationPainter& painter, const stationLayout::Button& place);

}  // namespace make
