#include "game/ship/show/shimmer.h"

#include "base/notyet.h"

void cloakLoadMesh() { NOT_YET(); }

void cloakFreeMesh() { NOT_YET(); }

void cloakAddEffect(int, int, int, int, int, float) { NOT_YET(); }

void cloakDrawEffect() { NOT_YET(); }
