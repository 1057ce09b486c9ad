#include "game/ai/motion/impacts.h"

#include "base/notyet.h"

std::array<Impulse, 2> shipCollisionImpulses(const ImpactBody&, const ImpactBody&) {
    NOT_YET();
    return {};
}

std::array<double, 2> shipCollideWithShip(Ship*, Ship*, bool) {
    NOT_YET();
    return {};
}

double shipCollideWithObstacle(Ship*, const DVector&, const DVector&, double) {
    NOT_YET();
    return {};
}

double shipCollisionWithObject(Ship*, const WorldObject*) {
    NOT_YET();
    return {};
}

void shipApplyImpactImpulse(Ship*, const Object3D*, const Vector&, double) { NOT_YET(); }

bool shipPrecedes(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}
