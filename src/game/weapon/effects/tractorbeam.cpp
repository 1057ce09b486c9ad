#include "game/weapon/effects/tractorbeam.h"

#include "base/notyet.h"

Object3D* tractorLoadBeamObject(std::string_view) {
    NOT_YET();
    return {};
}

void tractorFreeDefaultBeamObject() { NOT_YET(); }
