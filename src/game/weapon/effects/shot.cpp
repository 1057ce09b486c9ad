#include "game/weapon/effects/shot.h"

#include "base/notyet.h"
#include "engine3d/sprite.h"

void shotInit() { NOT_YET(); }

void shotFreeAll() { NOT_YET(); }

int shotGraphicRegister(std::string_view) {
    NOT_YET();
    return {};
}

Shot* shotCreate(WeaponMount*) {
    NOT_YET();
    return {};
}

void shotFree(Shot*) { NOT_YET(); }

void shotShipDeleted(Ship*) { NOT_YET(); }

Shot* shotNext(const Shot*) {
    NOT_YET();
    return {};
}

void shotForEach(const std::function<void(Shot&)>&) { NOT_YET(); }

void shotUpdateAll() { NOT_YET(); }

bool shotUpdate(Shot*) {
    NOT_YET();
    return {};
}

void shotDrawAll() { NOT_YET(); }

Shot::Shot() = default;
Shot::~Shot() = default;
