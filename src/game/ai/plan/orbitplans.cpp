#include "game/ai/plan/orbitplans.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/clock.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/terrain.h"
#include "math/orbits.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

constexpr double safetyMargin = 1000;

DVector placeOnOrbit(const Ship* centre, const Orbit& orbit, double time) {
    return EllipticalOrbitPosition(shipPosition(centre), orbit.majorAxis, orbit.minorHint,
                                   orbit.major, orbit.minor, orbit.startAngle, orbit.period, time);
}

DMatrix spinAt(const Spin& spin, double time) {
    return spin.period > 0 ? CircularOrbitPosition(spin.axis, spin.period, time)
                           : CircularOrbitPosition(spin.axis, 1, 0);
}

ProcessPtr RShipOrbitShip(ShipCell centre, const Orbit& orbit, const Spin& spin) {
    return shipProcess("RShipOrbitShip", {centre}, {}, [=](const ShipStep& step) {
        const double time = clockGetExactStarDate();
        const DVector place =
            centre.get() ? placeOnOrbit(centre.get(), orbit, time) : shipPosition(step.ship);
        shipPlaceWithOrientation(step.ship, place, spinAt(spin, time));
        return Status::running;
    });
}

ProcessPtr RShipOrbitAndFaceShip(ShipCell centre, const Orbit& orbit) {
    return shipProcess("RShipOrbitAndFaceShip", {centre}, {}, [=](const ShipStep& step) {
        if (!centre.get()) return Status::running;
        const DVector place = placeOnOrbit(centre.get(), orbit, clockGetExactStarDate());
        const DVector inward = vec3Normalized(shipPosition(centre.get()) - place);
        DMatrix orientation = shipOrientation(step.ship);
        if (inward != DVector()) mat3dTurnAxis2Toward(orientation, inward);
        mat3dOrthonormalize(orientation);
        shipPlaceWithOrientation(step.ship, place, orientation);
        return Status::running;
    });
}

}  // namespace

Plan ShipOrbitShipPlan(Ship* centre, const Orbit& orbit, const Spin& spin) {
    return shipPlan("ShipOrbitShipPlan", [=, cell = ShipCell(centre)](RShipAI&) {
        return RShipOrbitShip(cell, orbit, spin);
    });
}

Plan ShipOrbitAndFaceShipPlan(Ship* centre, const Orbit& orbit) {
    return shipPlan("ShipOrbitAndFaceShipPlan", [=, cell = ShipCell(centre)](RShipAI&) {
        return RShipOrbitAndFaceShip(cell, orbit);
    });
}

double SafeDistanceFromShip(const Ship* ship, const Ship* other) {
    return std::max(other->radius, spaceGetShipRadius(other)) + ship->radius + safetyMargin;
}
