#include "game/station/space/helm.h"

#include "base/notyet.h"

void helmDrawCourseLine3D(const Vector&, const Vector&) { NOT_YET(); }
