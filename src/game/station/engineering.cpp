#include "game/station/engineering.h"

#include "base/notyet.h"

void engineeringClearSelection() { NOT_YET(); }

void engineeringSetDirty() { NOT_YET(); }

void engineerRestoreDCValues(Ship*) { NOT_YET(); }
