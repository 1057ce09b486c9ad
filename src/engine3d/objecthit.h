// Hits: which objects touch, which polygon a ray meets, whether a ray passes a sphere.
//
// Points and directions are those of the world, unless said otherwise; directions have length 1.
#pragma once

#include "engine3d/object.h"

#include <span>

constexpr float rayMissed = 1e30f;

enum ObjectHitFlag : int {
    hitEveryPolygon = 0x1,   // sphere: also excluded and hidden polygons, of the object itself
    hitSkipExcluded = 0x10,  // ray
};

// Whether the sphere touches a polygon of the object, its descendants or its following siblings.
bool objectSphereHit(const Vector& centre, const Object3D* object, float radius, int flags);
bool objectsCollide(const Object3D* a, const Object3D* b);
bool spheresOverlap(const Vector& centre1, const Vector& centre2, float radius1, float radius2);

// The distance to the nearest polygon of the object tree; rayMissed, polygon -1 and no object when
// there is none.
float objectRayHit(const Vector& origin, const Vector& direction, Object3D* object, int& polygon,
                   Object3D*& hitObject, int flags);
// From start to end; -1 when nothing is hit on the way.
float objectSegmentHit(const Vector& start, const Vector& end, Object3D* object, int& polygon,
                       Object3D*& hitObject, int flags);
bool raySphereHit(const Vector& origin, const Vector& direction, float maxDistance,
                  const Vector& centre, float radius);

bool objectsPolygonsIntersect(const Object3D* a, const Object3D* b);
// The points and the normal of b's polygon are given in a's frame.
bool CheckIfPolygonsIntersect(const Object3D* a, int polygonA, const Object3D* b, int polygonB,
                              std::span<const Vector> pointsOfB, const Vector& normalOfB);

// In the object's frame: the point and the polygon, both seen along the third axis.
bool objectPolygonContainsPoint(int axisU, int axisV, const Vector& point, const Object3D* object,
                                int polygon);
bool polygonContainsPoint2D(int axisU, int axisV, const Vector& point,
                            std::span<const Vector> vertices);
float rayPolygonHit(const Vector& origin, const Vector& direction, const Object3D* object,
                    int polygon);
void dominantAxes(const Vector& normal, int& u, int& v);
