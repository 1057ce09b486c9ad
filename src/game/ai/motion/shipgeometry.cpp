#include "game/ai/motion/shipgeometry.h"

#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

DVector shipPosition(const Ship* ship) {
    const Vector& rounded = ship->object->position;
    return vec3dToFloats(ship->exactPosition) == rounded ? ship->exactPosition : DVector(rounded);
}

void shipStorePosition(Ship* ship, const DVector& position) {
    ship->exactPosition = position;
    ship->object->position = vec3dToFloats(position);
}

DMatrix shipOrientation(const Ship* ship) {
    DMatrix orientation;
    return mat3dFromFloat(orientation, ship->object->orientation);
}

DVector shipAxisX(const Ship* ship) { return DVector(ship->object->orientation.column(0)); }
DVector shipAxisY(const Ship* ship) { return DVector(ship->object->orientation.column(1)); }
DVector shipAxisZ(const Ship* ship) { return DVector(ship->object->orientation.column(2)); }

DVector shipVelocityInShipFrame(const Ship* ship) { return DVector(ship->object->localVelocity); }
DVector shipWorldVelocity(const Ship* ship) {
    return shipOrientation(ship) * shipVelocityInShipFrame(ship);
}

DirectionAndDistance shipVectorAndDistanceTo(const Ship* ship, const Ship* other) {
    DVector direction = shipPosition(other) - shipPosition(ship);
    const double distance = dvectorNormalize(direction);
    return {direction, distance};
}

DirectionAndDistance shipUnitVectorTo(const Ship* ship, const Ship* other) {
    const auto [direction, distance] = shipVectorAndDistanceTo(ship, other);
    return {direction, std::max(distance - ship->radius - other->radius, 0.0)};
}

double shipDistance(const Ship* ship, const Ship* other) {
    return vec3dLength(shipPosition(other) - shipPosition(ship));
}
double shipGapDistance(const Ship* ship, const Ship* other) {
    return shipUnitVectorTo(ship, other).distance;
}
DVector shipVectorTo(const Ship* ship, const Ship* other) {
    return shipVectorAndDistanceTo(ship, other).direction;
}

Closing shipClosingSpeed(const Ship* ship, const Ship* other) {
    const auto [direction, distance] = shipVectorAndDistanceTo(ship, other);
    return {vec3Dot(shipWorldVelocity(ship) - shipWorldVelocity(other), direction), direction,
            distance - ship->radius - other->radius};
}

double shipTimeToContact(const Ship* ship, const Ship* other) {
    const Closing closing = shipClosingSpeed(ship, other);
    return closing.speed > 0 ? closing.gap / closing.speed : never;
}

bool locationsEqual(const Location& a, const Location& b) { return a == b; }
bool shipsInSamePlace(const Ship* a, const Ship* b) { return a->location == b->location; }

void shipPlaceWithOrientation(Ship* ship, const DVector& position, const DMatrix& orientation) {
    shipStorePosition(ship, position);
    ship->velocity = ship->angularVelocity = ship->currentAngularVelocity = {};
    ship->object->localVelocity = {};
    ship->object->orientation = mat3dToFloat(orientation);
}

void shipSetOrientationFromAngles(Ship* ship, double angle1, double angle2, double angle3) {
    ship->object->orientation = mat3dToFloat(mat3dFromEulerAngles(angle1, angle2, angle3));
}

DVector shipUpVectorForTurn(const Ship* ship, const DVector& direction) {
    constexpr double facesThere = 0.9999;
    const DVector side = shipAxisX(ship), up = shipAxisY(ship), forward = shipAxisZ(ship);
    if (vec3Dot(forward, direction) > facesThere) return {};

    const DVector turnAxis = vec3Normalized(vec3Cross(forward, direction));
    if (turnAxis == DVector{}) return up;  // straight behind: any diagonal serves
    const double rising = vec3Dot(turnAxis, side + up), falling = vec3Dot(turnAxis, side - up);
    const DVector diagonal = std::abs(falling) > std::abs(rising)
                                 ? (side - up) * (falling < 0 ? -1 : 1)
                                 : (side + up) * (rising < 0 ? -1 : 1);
    return vec3dRotateAboutAxis(up, forward,
                                vec3dAngleAround(vec3Normalized(diagonal), turnAxis, forward));
}
