#include "game/weapon/effects/transporter.h"

#include "base/notyet.h"

void transporterInstallResourceOps(Ship*) { NOT_YET(); }

bool transporterResourceActivate(Resource*, int) {
    NOT_YET();
    return {};
}
