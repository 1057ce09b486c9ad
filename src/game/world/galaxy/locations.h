// The current location, the one that is loaded and drawn, and arithmetic on locations.
#pragma once

#include "math/location.h"

// A system reaches this far from its middle on each axis.
constexpr float systemHalfWidth = 67108864.0f;

Location locationMasked(const Location& location);  // quadrant 0, sector 0 to 3, system 0 to 31
// By -31 to 31 systems on each axis. The galaxy wraps around at its edges.
Location locationMoved(const Location& location, const Location::Triple& offset);
bool spaceLocationsEqual(const Location* a, const Location* b);  // two nulls are equal

Location spaceGetLocation();
bool spaceIsCurrentLocation(const Location& location);
bool spaceIsCurrentQuad(const Location::Triple& quadrant);
bool spaceIsCurrentQuadSect(const Location::Triple& quadrant, const Location::Triple& sector);

// For spaceLoadSystem and its kin. While there is no location, all numbers are -1.
const Location& spaceGetStoredLocation();
void spaceStoreLocation(const Location& location);
void spaceForgetLocation();
