// For views beside the scene's, such as a station's model of a ship: lights and wires of their own.
#pragma once

#include <vector>

struct Light;

// Until the pop these lights are the active ones. No nesting.
void lightPushActive(std::vector<Light*> own);
void lightPopActive();

// On: without a colour override wires show too, in their polygons' colours.
void polySetOwnWireColours(bool on);
