#include "game/ship/load/radarimage.h"

#include "base/notyet.h"

void shipParseRadarBase(Ship*, const DefinitionLine&) { NOT_YET(); }

void shipParseRadarSection(Ship*, const DefinitionLine&) { NOT_YET(); }

void shipAddShieldRadarSections(Ship*) { NOT_YET(); }

void shipLoadRadarImages(Ship*) { NOT_YET(); }
