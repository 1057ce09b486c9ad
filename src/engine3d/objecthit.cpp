#include "engine3d/objecthit.h"

#include "math/fastmath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;
constexpr int angleSteps = 2048;
constexpr float parallel = 0.001f;

// The angle whose squared cosine is i / 2048.
const auto angleOfSquaredCosine = [] {
    std::array<double, angleSteps + 1> table{};
    for (int i = 0; i <= angleSteps; ++i)
        table[static_cast<size_t>(i)] = std::acos(std::sqrt(double(i) / angleSteps));
    return table;
}();

double squaredCosineAngle(double squaredCosine, bool rounded) {
    const double step = squaredCosine > 0 ? std::min(squaredCosine, 1.0) * angleSteps : 0;
    return angleOfSquaredCosine[static_cast<size_t>(rounded ? std::nearbyint(step) : step)];
}

// Seen from inside, the corners of a polygon go once around: their angles add up to a full turn.
template <class VertexAt>
bool anglesGoAround(int u, int v, const Vector& point, int count, bool rounded,
                    const VertexAt& vertexAt) {
    if (count < 1) return false;
    struct Arm {
        double u, v, squared;
    };
    const auto armTo = [&](int i) {
        const Vector& vertex = vertexAt(i);
        const double du = double(vertex[u]) - point[u], dv = double(vertex[v]) - point[v];
        return Arm{du, dv, du * du + dv * dv};
    };
    Arm previous = armTo(count - 1);
    double sum = 0;
    for (int i = 0; i < count; ++i) {
        const Arm current = armTo(i);
        const double lengths = previous.squared * current.squared;
        if (lengths == 0) return true;  // on a corner
        const double dot = previous.u * current.u + previous.v * current.v;
        const double angle = squaredCosineAngle(dot * dot / lengths, rounded);
        sum += dot >= 0 ? angle : pi - angle;
        previous = current;
    }
    return std::abs(sum - 2 * pi) <= 0.1;
}

bool touchesEdges(const Vector& centre, const Object3D* object, const Polygon& polygon,
                  double radiusSquared) {
    const Vector* previous = &object->point(polygon, polygon.vertexCount - 1);
    for (int k = 0; k < polygon.vertexCount; ++k) {
        const Vector& current = object->point(polygon, k);
        const Vector edge = *previous - current;
        const double length = vectorLengthSquared(edge);
        const double along = vectorDot(centre - current, edge);
        const double part = length > 0 ? std::clamp(along / length, 0.0, 1.0) : 0;
        const Vector nearest = current + edge * static_cast<float>(part);
        if (vectorLengthSquared(centre - nearest) <= radiusSquared) return true;
        previous = &current;
    }
    return false;
}

}  // namespace

void dominantAxes(const Vector& normal, int& u, int& v) {
    int largest = 0;
    for (int axis = 1; axis < 3; ++axis)
        if (std::abs(normal[axis]) > std::abs(normal[largest])) largest = axis;
    u = (largest + 1) % 3;
    v = (largest + 2) % 3;
}

bool objectPolygonContainsPoint(int axisU, int axisV, const Vector& point, const Object3D* object,
                                int polygon) {
    const Polygon& it = object->polygons[polygon];
    return anglesGoAround(axisU, axisV, point, it.vertexCount, true,
                          [&](int k) -> const Vector& { return object->point(it, k); });
}

bool polygonContainsPoint2D(int axisU, int axisV, const Vector& point,
                            std::span<const Vector> vertices) {
    return anglesGoAround(axisU, axisV, point, static_cast<int>(vertices.size()), false,
                          [&](int k) -> const Vector& { return vertices[static_cast<size_t>(k)]; });
}

// --- Spheres -------------------------------------------------------------------------------------

bool objectSphereHit(const Vector& worldCentre, const Object3D* object, float radius, int flags) {
    const double radiusSquared = double(radius) * radius;
    for (; object; object = object->nextSibling) {
        Vector centre;
        worldToObject(centre, object, worldCentre);
        for (int i = 0; i < object->polygons.size(); ++i) {
            const Polygon& polygon = object->polygons[i];
            if (polygon.vertexCount < 3) continue;
            const double distance = vectorDot(polygon.normal, centre) + polygon.planeD;
            if (distance * distance >= radiusSquared) continue;
            if (!(flags & hitEveryPolygon) &&
                (polygon.has(PolygonFlag::excluded) || objectIsPolygonHidden(object, polygon)))
                continue;
            int u, v;
            dominantAxes(polygon.normal, u, v);
            const Vector foot = centre - polygon.normal * static_cast<float>(distance);
            if (objectPolygonContainsPoint(u, v, foot, object, i) ||
                touchesEdges(centre, object, polygon, radiusSquared))
                return true;
        }
        flags = 0;
        if (objectSphereHit(worldCentre, object->firstChild, radius, flags)) return true;
    }
    return false;
}

bool objectsCollide(const Object3D* a, const Object3D* b) {
    if (a->radius < b->radius) std::swap(a, b);
    return objectSphereHit(b->position, a, 0.8f * b->radius, 0);
}

bool spheresOverlap(const Vector& centre1, const Vector& centre2, float radius1, float radius2) {
    const double reach = double(radius1) + radius2;
    return vectorLengthSquared(centre1 - centre2) < reach * reach;
}

// --- Rays ----------------------------------------------------------------------------------------

namespace {

// The ray runs within the polygon's plane: 0 when it starts inside, else it meets the outline.
float rayInPlane(const Vector& origin, const Vector& direction, const Object3D* object,
                 const Polygon& polygon, int u, int v) {
    const auto vertexAt = [&](int k) -> const Vector& { return object->point(polygon, k); };
    if (anglesGoAround(u, v, origin, polygon.vertexCount, false, vertexAt)) return 0;
    const auto cross = [&](const Vector& a, const Vector& b) {
        return double(a[u]) * b[v] - double(a[v]) * b[u];
    };
    float nearest = rayMissed;
    for (int k = 0; k < polygon.vertexCount; ++k) {
        const Vector& corner = vertexAt(k);
        const Vector edge = vertexAt((k + 1) % polygon.vertexCount) - corner;
        const Vector toCorner = corner - origin;
        const double area = cross(direction, edge);
        if (area == 0) continue;
        const double t = cross(toCorner, edge) / area, along = cross(toCorner, direction) / area;
        if (t >= 0 && along >= 0 && along <= 1) nearest = std::min(nearest, static_cast<float>(t));
    }
    return nearest;
}

}  // namespace

float rayPolygonHit(const Vector& origin, const Vector& direction, const Object3D* object,
                    int polygon) {
    const Polygon& it = object->polygons[polygon];
    if (it.vertexCount < 3 || it.has(PolygonFlag::noNormal)) return rayMissed;
    const double s = vectorDot(it.normal, object->point(it, 0) - origin);
    const double o = vectorDot(it.normal, direction);
    int u, v;
    dominantAxes(it.normal, u, v);
    if (std::abs(o) < parallel)
        return std::abs(s) < parallel ? rayInPlane(origin, direction, object, it, u, v) : rayMissed;
    const auto t = static_cast<float>(s / o);
    const bool inside =
        anglesGoAround(u, v, origin + direction * t, it.vertexCount, false,
                       [&](int k) -> const Vector& { return object->point(it, k); });
    return inside ? t + 0.001f : rayMissed;
}

namespace {

struct RayHit {
    float distance = rayMissed;
    int polygon = -1;
    Object3D* object = nullptr;
};

// On which sides of the ray each point of an object lies, seen along the ray. A polygon with all
// its points on one side can't be met, which spares nearly all of them the costly inside test.
class SidesOfRay {
public:
    void classify(const Object3D& object, const Vector& origin, const Vector& direction) {
        constexpr float margin = 0.05f;  // for rounding
        Vector right;
        vectorAnyPerpendicular(direction, right);
        const Vector up = vectorCross(direction, right);
        const auto rightOfRay = static_cast<float>(vectorDot(origin, right));
        const auto upOfRay = static_cast<float>(vectorDot(origin, up));
        sides_.resize(static_cast<size_t>(object.points.size()));
        uint8_t* side = sides_.data();
        int shared = 0xf;
        for (const Vector& p : object.points) {
            const float x = p.x * right.x + p.y * right.y + p.z * right.z - rightOfRay;
            const float y = p.x * up.x + p.y * up.y + p.z * up.z - upOfRay;
            const int code =
                (x > margin) | (x < -margin) << 1 | (y > margin) << 2 | (y < -margin) << 3;
            *side++ = static_cast<uint8_t>(code);
            shared &= code;
        }
        passesAll_ = shared != 0;
        pointIndexes_ = object.vertexPoints.data();
    }

    bool passesAll() const { return passesAll_; }

    bool passes(const Polygon& polygon) const {
        const uint16_t* index = pointIndexes_ + polygon.firstSlot;
        const uint8_t* side = sides_.data();
        int shared = 0xf;
        for (int k = 0; k < polygon.vertexCount; ++k) shared &= side[index[k]];
        return shared != 0;
    }

private:
    std::vector<uint8_t> sides_;
    const uint16_t* pointIndexes_ = nullptr;
    bool passesAll_ = true;
};

void castAtPolygons(const Vector& worldOrigin, const Vector& worldDirection, Object3D* node,
                    int flags, SidesOfRay& sides, RayHit& best) {
    Vector origin, direction;
    worldToObject(origin, node, worldOrigin);
    worldDirectionToObject(direction, node, worldDirection);
    sides.classify(*node, origin, direction);
    if (sides.passesAll()) return;
    int i = -1;
    for (const Polygon& polygon : node->polygons) {
        ++i;
        if (polygon.vertexCount < 3 || sides.passes(polygon)) continue;
        if (!polygon.has(PolygonFlag::doubleSided) && vectorDot(direction, polygon.normal) >= 0)
            continue;
        if (flags & hitSkipExcluded && polygon.has(PolygonFlag::excluded)) continue;
        if (objectIsPolygonHidden(node, polygon)) continue;
        const float t = rayPolygonHit(origin, direction, node, i);
        if (t >= 0 && t < best.distance) best = {t, i, node};
    }
}

void castRay(const Vector& origin, const Vector& direction, Object3D* node, int flags,
             SidesOfRay& sides, RayHit& best) {
    for (; node; node = node->nextSibling) {
        if (!node->polygons.empty()) castAtPolygons(origin, direction, node, flags, sides, best);
        castRay(origin, direction, node->firstChild, flags, sides, best);
    }
}

}  // namespace

float objectRayHit(const Vector& origin, const Vector& direction, Object3D* object, int& polygon,
                   Object3D*& hitObject, int flags) {
    RayHit best;
    SidesOfRay sides;
    castRay(origin, direction, object, flags, sides, best);
    polygon = best.polygon;
    hitObject = best.object;
    return best.distance;
}

float objectSegmentHit(const Vector& start, const Vector& end, Object3D* object, int& polygon,
                       Object3D*& hitObject, int flags) {
    Vector direction = end - start;
    const float length = vectorNormalize(direction);
    const float distance = objectRayHit(start, direction, object, polygon, hitObject, flags);
    return distance >= 0 && distance <= length ? distance : -1;
}

bool raySphereHit(const Vector& origin, const Vector& direction, float maxDistance,
                  const Vector& centre, float radius) {
    const Vector toCentre = centre - origin;
    const double e = vectorDot(toCentre, direction), r = radius;
    if (r * r - vectorLengthSquared(toCentre) + e * e < 0) return false;
    return e + r > 0 && maxDistance > e - r;
}

// --- Polygons against polygons ------------------------------------------------------------------

namespace {

// Where a polygon crosses a plane, along one axis.
struct Crossing {
    double low = 1e300, high = -1e300;
    void add(double value) {
        low = std::min(low, value);
        high = std::max(high, value);
    }
};

template <class VertexAt>
Crossing crossingOf(int count, const VertexAt& vertexAt, const Vector& normal, double planeD,
                    int axis) {
    Crossing crossing;
    const auto distance = [&](int k) { return vectorDot(normal, vertexAt(k)) + planeD; };
    int previous = count - 1;
    for (int k = 0; k < count; previous = k++) {
        const double from = distance(previous), to = distance(k);
        const double start = vertexAt(previous)[axis], end = vertexAt(k)[axis];
        if (to == 0) crossing.add(end);
        if (from * to < 0) crossing.add(start - from * (end - start) / (to - from));
    }
    return crossing;
}

}  // namespace

bool CheckIfPolygonsIntersect(const Object3D* a, int polygonA, const Object3D* b, int polygonB,
                              std::span<const Vector> pointsOfB, const Vector& normalOfB) {
    const Polygon& first = a->polygons[polygonA];
    const Polygon& second = b->polygons[polygonB];
    if (first.vertexCount < 3 || second.vertexCount < 3) return false;
    const Vector line = vectorCross(first.normal, normalOfB);
    if (vectorLengthSquared(line) < double(parallel) * parallel) return false;
    int axis = 0;
    if (std::abs(line.y) > std::abs(line.x)) axis = 1;
    if (std::abs(line.z) > std::abs(line[axis])) axis = 2;

    const auto vertexOfA = [&](int k) -> const Vector& { return a->point(first, k); };
    const auto vertexOfB = [&](int k) -> const Vector& {
        return pointsOfB[static_cast<size_t>(b->pointIndex(second, k))];
    };
    const Crossing ofA = crossingOf(first.vertexCount, vertexOfA, normalOfB,
                                    -vectorDot(normalOfB, vertexOfB(0)), axis);
    const Crossing ofB =
        crossingOf(second.vertexCount, vertexOfB, first.normal, first.planeD, axis);
    return ofA.low <= ofB.high && ofB.low <= ofA.high;
}

bool objectsPolygonsIntersect(const Object3D* a, const Object3D* b) {
    std::vector<Vector> points(b->points.begin(), b->points.end());
    for (Vector& point : points) {
        objectToWorld(point, b, point);
        worldToObject(point, a, point);
    }
    for (int j = 0; j < b->polygons.size(); ++j) {
        const Polygon& polygon = b->polygons[j];
        if (polygon.has(PolygonFlag::excluded) || objectIsPolygonHidden(b, polygon)) continue;
        Vector normal;
        objectDirectionToWorld(normal, b, polygon.normal);
        worldDirectionToObject(normal, a, normal);
        for (int i = 0; i < a->polygons.size(); ++i)
            if (CheckIfPolygonsIntersect(a, i, b, j, points, normal)) return true;
    }
    return false;
}
